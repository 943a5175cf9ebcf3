import { filedParties, filings } from '../approvals/filings.ts'
import { storeFile } from '../files/files.ts'
import { folders } from '../files/library.ts'
import { announcements } from '../groups/notice.ts'
import { caseProcedures, parties } from '../matters/caseParts.ts'
import { refreshSearch } from '../matters/forms/matterForms.ts'
import { type Case, cases, clients, type MatterType, projects, workers } from '../matters/matters.ts'
import { chargesOf, FILING_OFFSET, saveCharges } from '../money/charges.ts'
import { colleaguesOf } from '../organisation/colleagues.ts'
import { type User, users } from '../people/accounts.ts'
import { type Message, messages } from '../people/notices.ts'
import { addItem, items } from '../schedule/items.ts'
import { notifyOfItem } from '../schedule/notices.ts'
import { nextOccurrence } from '../schedule/occurrences.ts'
import { runInTransaction } from '../storage/db.ts'
import { randomCode, randomName } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { seedAssistant } from './assistant.ts'
import { seedCards } from './cards.ts'
import { createDocx } from './docx.ts'
import { seedLibrary } from './library.ts'
import { seedCaseExamples } from './matters/caseExamples.ts'
import { seedClientPortal } from './matters/clientPortal.ts'
import { seedContracts } from './matters/contracts.ts'
import { seedCourt } from './matters/court.ts'
import { seedHandling } from './matters/handling.ts'
import { seedHistory } from './matters/history.ts'
import { industryFields, projectTypeFields, seedManyMatters, seedRules } from './matters/matters.ts'
import { seedMoney } from './money/money.ts'
import { seedReceipts } from './money/receipts.ts'
import { seedRequests } from './money/requests.ts'
import { type DemoFirm, seedPeople } from './people.ts'
import { seedDiary } from './schedule/diary.ts'
import { moveToWorkday, weekdayHolidaysFrom } from './schedule/hearings.ts'
import { seedWeeks } from './schedule/weeks.ts'
import { dayFromToday, yuanToFen } from './units.ts'

/** "YYYY-MM-DD HH:mm" so many days from today. */
const timeFromToday = (days: number, time = '09:00') => `${dayFromToday(days)} ${time}`

function seedMatters({ litigation, advisory, people }: DemoFirm) {
  const chen = people.陈立!
  const zhou = people.周敏!
  const shen = people.沈一帆!
  const lu = people.陆青!
  const assignStaff = (type: MatterType, matter_id: number, roles: [User, number][]) => {
    for (const [user, role_id] of roles) workers.insert({ type, matter_id, user_id: user.id, role_id })
  }

  const addCase = (
    [clientName, opponentName]: string[],
    amount: number,
    host: User,
    assistant: User | undefined,
    otherFields: Partial<Case>,
  ) => {
    const createdCase = cases.insert({
      org_id: litigation.id,
      user_id: host.id,
      case_code: randomCode(),
      type: 1,
      degree: 1,
      process_text: '一审',
      pr_time: dayFromToday(-60),
      g_status: 1,
      c_amount: yuanToFen(amount),
      created_at: timeFromToday(-60),
      updated_at: now(),
      ...otherFields,
    })
    const addParty = (name: string, type: 1 | 2, c_type: number) =>
      parties.insert({ cid: createdCase.id, name, type, c_type, dsr_type: name.length > 4 ? 2 : 1 })
    addParty(clientName!, 1, createdCase.type === 4 ? 221 : 111)
    if (opponentName) addParty(opponentName, 2, 121)
    const process_code = createdCase.process_text === '一审' ? 'first' : 'prosecution'
    caseProcedures.insert({
      cid: createdCase.id,
      process_code,
      process_text: createdCase.process_text,
      data: {},
      created_at: createdCase.created_at,
    })
    saveCharges(1, createdCase.id, JSON.stringify([{ charge_type: 1, pay_type: 1, contract_amount: createdCase.w_fee / 100 }]))
    refreshSearch(1, createdCase.id)
    assignStaff(1, createdCase.id, [[host, 6], ...(assistant ? [[assistant, 7] as [User, number]] : [])])
    return createdCase
  }
  const freightCase = addCase(['杭州禾岸家居有限公司', '鲲远物流有限公司'], 1286500, chen, zhou, {
    case_name: '禾岸家居诉鲲远物流公路货物运输合同纠纷案',
    type: 2,
    anyou: '运输合同纠纷',
    w_fee: yuanToFen(68000),
    degree: 2,
  })
  const labourCase = addCase(['林晓峰', '云栈科技有限公司'], 286000, zhou, people.何晓雨, {
    case_name: '林晓峰与云栈科技劳动争议案',
    anyou: '劳动争议',
    w_fee: yuanToFen(12000),
  })
  const criminalCase = addCase(['吴某'], 0, chen, shen, {
    case_name: '吴某涉嫌职务侵占罪案',
    type: 4,
    anyou: '职务侵占罪',
    process_text: '审查起诉',
    w_fee: yuanToFen(80000),
  })
  addCase(['海川服饰有限公司', '杭州市市场监督管理局'], 50000, shen, undefined, {
    case_name: '海川服饰不服市场监管行政处罚案',
    type: 5,
    anyou: '行政处罚',
    w_fee: yuanToFen(20000),
  })
  addCase(['临江置业有限公司', '宏图建设集团有限公司'], 8460000, zhou, chen, {
    case_name: '临江置业诉宏图建设工程施工合同纠纷案',
    anyou: '建设工程施工合同纠纷',
    w_fee: yuanToFen(260000),
    g_status: 2,
    ja_status: 0,
    j_time: dayFromToday(-50),
    suc_amount: yuanToFen(8460000),
  })

  const counselProject = projects.insert({
    org_id: advisory.id,
    user_id: lu.id,
    pr_code: randomCode(),
    pr_name: '海川服饰常年法律顾问',
    ...projectTypeFields('常年法律顾问'),
    pr_status: 1,
    funding: yuanToFen(120000),
    w_fee: yuanToFen(120000),
    start_time: dayFromToday(-200),
    end_time: dayFromToday(165),
    created_at: timeFromToday(-200),
    updated_at: now(),
  })
  assignStaff(2, counselProject.id, [
    [lu, 8],
    [chen, 9],
  ])
  const furnitureClient = clients.insert({
    org_id: advisory.id,
    user_id: chen.id,
    code: randomCode(),
    name: '杭州禾岸家居有限公司',
    mark: 1,
    type: 1,
    ...industryFields('制造业'),
    c_start_time: dayFromToday(-300),
    c_end_time: dayFromToday(65),
    created_at: timeFromToday(-300),
    updated_at: now(),
  })
  assignStaff(3, furnitureClient.id, [
    [chen, 10],
    [lu, 10],
  ])
  refreshSearch(2, counselProject.id)
  refreshSearch(3, furnitureClient.id)
  return { freightCase, labourCase, criminalCase, counselProject, furnitureClient }
}

function seedSchedule(
  { firm, people }: DemoFirm,
  { freightCase, labourCase, criminalCase, counselProject }: ReturnType<typeof seedMatters>,
) {
  const chen = people.陈立!.id
  const zhou = people.周敏!.id
  const org_id = firm.id
  addItem({
    org_id,
    title: '提交补充证据清单',
    content: '运单、签收单、货损照片各三份',
    type: 1,
    linkid: freightCase.id,
    htime: timeFromToday(0, '16:30'),
    huser: chen,
    assit: String(zhou),
  })
  addItem({
    org_id,
    title: '开庭审理',
    content: '西湖区法院第三法庭，提前半小时到场核验身份',
    type: 1,
    linkid: freightCase.id,
    related_process_id: caseProcedures.find({ cid: freightCase.id })!.id,
    htime: moveToWorkday(timeFromToday(3, '14:00')),
    endtime: moveToWorkday(timeFromToday(3, '17:00')),
    huser: chen,
    assit: String(zhou),
  })
  addItem({
    org_id,
    title: '周例会',
    content: '在办案件进展',
    htime: moveToWorkday(timeFromToday(-14, '09:00')),
    endtime: moveToWorkday(timeFromToday(-14, '10:00')),
    huser: chen,
    assit: [zhou, people.陆青!.id].join(),
    repeat_rule: JSON.stringify({ freq: 'WEEKLY', interval: 1 }),
    skipped: weekdayHolidaysFrom(dayFromToday(-14)),
  })
  addItem({
    org_id,
    title: `开庭-${labourCase.case_name}`,
    content: '余杭区法院速裁庭',
    type: 1,
    linkid: labourCase.id,
    related_process_id: caseProcedures.find({ cid: labourCase.id })!.id,
    htime: moveToWorkday(timeFromToday(12, '09:00')),
    endtime: moveToWorkday(timeFromToday(12, '11:00')),
    huser: zhou,
  })
  addItem({
    org_id,
    title: '与当事人核对加班记录',
    type: 1,
    linkid: labourCase.id,
    htime: moveToWorkday(timeFromToday(1, '10:00')),
    huser: zhou,
  })
  addItem({
    org_id,
    title: '会见，余杭区看守所',
    type: 1,
    linkid: criminalCase.id,
    htime: moveToWorkday(timeFromToday(1, '10:30')),
    huser: chen,
  })
  addItem({
    org_id,
    title: '审阅采购框架合同',
    type: 2,
    linkid: counselProject.id,
    htime: timeFromToday(0, '11:00'),
    huser: people.陆青!.id,
    assit: String(chen),
  })
}

function seedMessages({ firm, people }: DemoFirm, { freightCase, labourCase, furnitureClient }: ReturnType<typeof seedMatters>) {
  const { 陈立: chen, 周敏: zhou } = people as { 陈立: User; 周敏: User }
  const text = '各位同事：元旦期间（1月1日至3日）律所放假，值班表见附件。外出办案请提前在日程中登记。'
  const announcement = announcements.insert({
    org_id: firm.id,
    user_id: chen.id,
    title: '元旦放假安排',
    content: text,
    status: 1,
    created_at: now(),
    updated_at: now(),
  })
  announcements.insert({
    org_id: firm.id,
    user_id: chen.id,
    title: '年度案卷归档要求（草稿）',
    content: '请于一月底前完成本年度结案案件的归档。',
    status: 0,
    created_at: now(),
    updated_at: now(),
  })
  storeFile(
    {
      file_type: 'firmfile',
      linktype: 21,
      linkid: announcement.id,
      user_id: chen.id,
      org_id: firm.id,
      file_name: '值班表',
      ext: 'docx',
      save_path: `firmfile/${randomName()}.docx`,
      is_tem_file: 0,
    },
    createDocx('1月1日 陈立\n1月2日 周敏\n1月3日 沈一帆'),
  )

  const addMessage = (user: User, { data, ...message }: Partial<Message>) =>
    messages.insert({ status: 0, created_at: now(), updated_at: now(), ...message, data: { ...data, org_id: firm.id }, user_id: user.id })
  const item = nextOccurrence(items.find({ title: '提交补充证据清单' })!)
  for (const [user, colleague, { id, case_code, case_name }] of [
    [chen, zhou, freightCase],
    [zhou, people.何晓雨!, labourCase],
  ] as const) {
    addMessage(user, {
      category: 1,
      type: 1,
      typet_text: '案件',
      action: `${colleague.real_name}在评论中提到了您：${case_name}`,
      data: { id, case_code, case_name, type_text: '案件' },
    })
    if (user === chen)
      addMessage(user, {
        category: 1,
        type: 3,
        typet_text: '客户',
        action: `陆青在评论中提到了您：${furnitureClient.name}`,
        data: { id: furnitureClient.id, code: furnitureClient.code, name: furnitureClient.name, type_text: '客户' },
        status: 1,
      })
    notifyOfItem(item, [user.id], user === chen ? `周敏调整了日程时间：${item.title}` : `陈立邀请您参与日程：${item.title}`)
  }
  for (const user of colleaguesOf(firm).filter(({ id }) => id !== chen.id)) {
    addMessage(user, {
      category: 4,
      type: 21,
      typet_text: '公告',
      action: `发布了新公告：${announcement.title}`,
      data: { notice_id: announcement.id, description: text.slice(0, 60) },
      add_uid_text: chen.real_name,
    })
  }
}

function seedFiles({ firm, people }: DemoFirm, { freightCase }: ReturnType<typeof seedMatters>) {
  const user_id = people.陈立!.id
  const addFolder = (name: string, parent = 0) =>
    folders.insert({ linktype: 1, linkid: freightCase.id, parent, name, created_at: now() }).id
  const addFile = (folder_id: number, file_name: string, text: string) =>
    storeFile(
      {
        file_type: 'casefile',
        linktype: 1,
        linkid: freightCase.id,
        folder_id,
        user_id,
        org_id: firm.id,
        file_name,
        ext: 'docx',
        save_path: `casefile/${randomName()}.docx`,
        is_tem_file: 0,
      },
      createDocx(text),
    )
  const evidenceFolder = addFolder('证据材料')
  addFolder('运单', evidenceFolder)
  addFolder('庭审笔录')
  addFile(evidenceFolder, '货损清单', '沙发 3 套，餐桌 2 张，损失合计 1,286,500.00 元\n')
  addFile(0, '起诉状', '民事起诉状\n原告：杭州禾岸家居有限公司\n被告：鲲远物流有限公司\n')
}

/** The fees of projects: by instalments for a standing counsel, with additional hours for a special service. */
function seedProjectFees() {
  for (const { id, w_fee, pr_type_text } of projects.all({})) {
    const fixedCharge = { charge_type: 1, pay_type: pr_type_text === '常年法律顾问' ? 2 : 1, contract_amount: w_fee / 100 }
    const hourlyCharge = { charge_type: 3, pay_type: 6, rate: 1800 }
    saveCharges(2, id, JSON.stringify(pr_type_text === '专项法律服务' ? [fixedCharge, hourlyCharge] : [fixedCharge]))
  }
}

/** Copies the charges of each matter to its filing. */
function seedFiledFees() {
  for (const { id, linktype, linkid } of filings.all())
    saveCharges(linktype + FILING_OFFSET, id, JSON.stringify(chargesOf(linktype, linkid)))
}

/** Gives every client and party a telephone number. The same name has the same number everywhere. */
function seedTelephones() {
  const phoneByName = new Map(clients.all().flatMap(({ name, contact }) => (contact ? [[name, contact]] : [])))
  function phoneOf(name: string, isUnit: boolean) {
    if (!phoneByName.has(name)) phoneByName.set(name, (isUnit ? '0571-8800' : '1390000') + String(phoneByName.size + 1).padStart(4, '0'))
    return phoneByName.get(name)
  }
  for (const table of [parties, filedParties])
    for (const { id, name, phone, dsr_type } of table.all()) if (!phone) table.update(id, { phone: phoneOf(name, dsr_type === 2) })
  for (const { id, name, contact, mark } of clients.all()) {
    if (contact) continue
    clients.update(id, { contact: phoneOf(name, mark === 1) })
    refreshSearch(3, id)
  }
}

/** Fills an empty database with a firm whose days lie around today. */
export function seedDatabase() {
  if (users.find({})) return
  runInTransaction(() => {
    const firm = seedPeople()
    const matters = seedMatters(firm)
    seedSchedule(firm, matters)
    seedCourt(firm, matters)
    seedMessages(firm, matters)
    seedFiles(firm, matters)
    seedLibrary(firm)
    seedRules(firm)
    seedManyMatters(firm)
    seedDiary(firm)
    seedHandling(firm, matters)
    seedContracts(firm, matters)
    seedCaseExamples(firm, matters)
    seedMoney(firm, matters)
    seedReceipts(firm)
    seedRequests(firm)
    seedWeeks(firm)
    seedHistory(firm, matters)
    seedClientPortal(firm)
    seedProjectFees()
    seedFiledFees()
    seedTelephones()
    seedAssistant(firm, matters)
    seedCards(firm)
  })
}
