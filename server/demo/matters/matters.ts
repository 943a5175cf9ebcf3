import type { ApprovalStatus } from '../../../src/domain/approvals/caseGates.ts'
import type { CaseType } from '../../../src/domain/matters/caseTypes.ts'
import { rules } from '../../approvals/rules.ts'
import { caseProcedures, parties } from '../../matters/caseParts.ts'
import { closingStates } from '../../matters/forms/caseKinds.ts'
import { type CustomField, customFields } from '../../matters/forms/customFields.ts'
import { refreshSearch } from '../../matters/forms/matterForms.ts'
import { type Case, type Client, cases, clients, type MatterType, type Project, projects, workers } from '../../matters/matters.ts'
import { clientSources } from '../../matters/others/create.ts'
import { idOf, industries, projectTypes } from '../../matters/others/trees.ts'
import { saveCharges } from '../../money/charges.ts'
import { addReceivable } from '../../money/receivables.ts'
import type { User } from '../../people/accounts.ts'
import { randomCode } from '../../storage/secrets.ts'
import { seedCaseRequest, seedFiling } from '../money/requests.ts'
import type { DemoFirm } from '../people.ts'
import { createProcedureData } from '../schedule/hearings.ts'
import { dayFromToday } from '../units.ts'

/** Pseudo-random numbers from a fixed seed: the demonstration firm is the same every time. */
export function createRandom(seed: number) {
  let state = seed
  const nextFraction = () => {
    state = (state * 48271) % 2147483647
    return state / 2147483647
  }
  return {
    randomInteger: (from: number, to: number) => from + Math.floor(nextFraction() * (to - from + 1)),
    pickOne: <T>(list: readonly T[]): T => list[Math.floor(nextFraction() * list.length)]!,
  }
}

const givenNameCharacters = '伟芳娜敏静丽强磊军洋勇艳杰娟涛明超兰霞平刚桂英华玉梅海波云峰晓宇思远嘉怡子涵'.split('')
/** Each with the court that hears suits against the city's authorities. */
const administrativeCourts: Record<string, string> = {
  杭州: '浙0102',
  宁波: '浙0212',
  绍兴: '浙0602',
  温州: '浙0302',
  嘉兴: '浙0402',
  湖州: '浙0502',
  金华: '浙0702',
  上海: '沪0101',
  苏州: '苏0508',
  南京: '苏0102',
}
const cities = Object.keys(administrativeCourts)
/** Clients and opponents never share a name: a firm may not act against its own client. */
const clientNames = {
  surnames: '王张陈赵周徐胡林郭梁郑韩冯唐吴'.split(''),
  brands: ['禾岸', '海川', '临江', '恒昱', '启衡', '明川', '南溪', '望岳'],
}
const opponentNames: typeof clientNames = {
  surnames: '李刘杨黄孙朱高何马罗宋谢董于萧'.split(''),
  brands: ['云栈', '宏图', '鲲远', '青屿', '松间', '博闻', '远汀', '拓野', '星澜'],
}
const industryOf: Record<string, string> = {
  家居: '制造业',
  科技: '信息技术',
  服饰: '制造业',
  置业: '房地产业',
  建设: '其他',
  物流: '交通运输',
  食品: '制造业',
  医疗器械: '制造业',
  新材料: '制造业',
  文化传媒: '其他',
  餐饮管理: '住宿和餐饮业',
  装饰工程: '其他',
}
const trades = Object.keys(industryOf)

const causes: Record<number, string[]> = {
  1: ['民间借贷纠纷', '离婚纠纷', '继承纠纷', '机动车交通事故责任纠纷', '房屋租赁合同纠纷', '劳动争议'],
  2: ['买卖合同纠纷', '建设工程施工合同纠纷', '公路货物运输合同纠纷', '股权转让纠纷', '承揽合同纠纷', '借款合同纠纷'],
  3: ['服务合同争议', '房屋买卖合同争议', '劳动人事争议'],
  4: ['职务侵占罪', '诈骗罪', '危险驾驶罪', '故意伤害罪', '合同诈骗罪'],
  5: ['行政处罚', '工伤认定', '政府信息公开', '行政强制'],
}
const procedures: Record<number, [string, string][]> = {
  1: [
    ['first', '一审'],
    ['second', '二审'],
    ['execution', '执行'],
  ],
  2: [
    ['first', '一审'],
    ['second', '二审'],
    ['execution', '执行'],
  ],
  3: [['arbitration', '仲裁']],
  4: [
    ['investigation', '侦查'],
    ['prosecution', '审查起诉'],
    ['first', '一审'],
  ],
  5: [
    ['first', '一审'],
    ['review', '行政复议'],
  ],
}
/** The codes of the courts where most cases begin. */
const courtCodes = ['浙0106', '浙0110', '浙0102', '浙0212', '沪0115', '苏0508']

export const projectTypeFields = (pr_type_text: string) => ({ pr_type_text, pr_type: idOf(projectTypes, pr_type_text) })
export const industryFields = (industry_text: string) => ({ industry_text, industry: String(idOf(industries, industry_text)) })

/** Turns values by field name into what a matter stores: values by the id of the firm's own field. */
export const toCustomValues = (type: MatterType, values: Record<string, string>) =>
  Object.fromEntries(customFields.all({ type }).flatMap(({ id, field_name }) => (values[field_name] ? [[id, values[field_name]]] : [])))

export function seedRules({ firm, people }: DemoFirm) {
  const chen = people.陈立!.id
  const zhou = people.周敏!.id
  const addRule = (name: string, remark: string, ...auditors: number[]) =>
    rules.insert({
      org_id: firm.id,
      user_id: chen,
      updated_at: '2026-01-05 10:12:00',
      name,
      remark,
      process: auditors.map((auditor) => ({ auditor: String(auditor), passLimit: 1 })),
    })
  addRule('普通立案审批', '部门负责人审批', zhou)
  addRule('重大案件审批', '负责人和主任依次审批', zhou, chen)
  addRule('用印审批', '部门负责人审批', zhou)
  addRule('重要文书用印审批', '负责人和主任依次审批', zhou, chen)
  addRule('费用审批', '合伙人审批后由财务复核', zhou, people.钱芸!.id)
  addRule('开票审批', '部门负责人审批', zhou)
  addRule('程序、结案与归档审批', '部门负责人审批', zhou)

  let type: MatterType = 1
  const addField = (field_name: string, field_type: CustomField['field_type'], default_value = '', tag = '') =>
    customFields.insert({ org_id: firm.id, type, field_name, field_type, placeholder: '请输入', default_value, tag })
  addField('对方律师', 'TEXT')
  addField('对方律所', 'TEXT')
  addField('案件来源渠道', 'SELECT', '老客户,转介绍,网络,讲座')
  addField('风险等级', 'SELECT', '低,中,高')
  addField('争议焦点', 'MULTI_SELECT', '合同效力,违约责任,损失金额,主体资格')
  addField('举证期限', 'DATETIME')
  addField('答辩期限', 'DATETIME')
  addField('劳动合同期限', 'TEXT', '', '劳动')
  addField('工伤认定书', 'IMAGE', '', '劳动')
  addField('运单号', 'TEXT', '', '运输')
  type = 2
  addField('服务方式', 'MULTI_SELECT', '驻场,远程,定期走访')
  addField('报告提交日期', 'DATETIME')
  addField('标的公司', 'TEXT', '', '投融资')
  type = 3
  addField('企业规模', 'SELECT', '小微,中型,大型,上市公司')
  addField('开票信息', 'TEXT')
}

/** Hundreds of matters, so that paging, filters and search have something to do. */
export function seedManyMatters(
  { firm, litigation, advisory, people }: DemoFirm,
  counts = { cases: Number(process.env.DEMO_CASES) || 300, projects: 60, clients: 80 },
) {
  const { randomInteger, pickOne } = createRandom(20260)
  const lawyers = [people.陈立!, people.周敏!, people.沈一帆!, people.陆青!] as [User, ...User[]]
  const randomPerson = ({ surnames } = clientNames) =>
    pickOne(surnames) + pickOne(givenNameCharacters) + (randomInteger(0, 1) ? pickOne(givenNameCharacters) : '')
  const randomCompany = ({ brands } = clientNames) => `${pickOne(cities)}${pickOne(brands)}${pickOne(trades)}有限公司`
  const shortenName = (name: string) => name.replace(/^..(..).*有限公司$/, '$1')
  const assignStaff = (type: MatterType, matter_id: number, host: User, hostRole: number, helperRole: number) => {
    workers.insert({ type, matter_id, user_id: host.id, role_id: hostRole })
    const other = pickOne(lawyers)
    if (other !== host && randomInteger(0, 2)) workers.insert({ type, matter_id, user_id: other.id, role_id: helperRole })
  }

  for (let n = 0; n < counts.clients; n++) {
    const host = pickOne(lawyers)
    const isSigned = randomInteger(0, 3) > 0
    const start = -randomInteger(10, 400)
    const isUnit = randomInteger(0, 3) > 0
    const name = isUnit ? randomCompany() : randomPerson()
    const record: Partial<Client> = {
      org_id: advisory.id,
      user_id: host.id,
      code: randomCode(),
      name,
      mark: isUnit ? 1 : 2,
      type: isSigned ? 1 : n % 2 ? 2 : 3,
      degree: pickOne([1, 2, 2, 3, 4]),
      from_text: pickOne(clientSources).title,
      ...(isUnit && industryFields(industryOf[name.slice(4, -4)]!)),
      contact: `139${randomInteger(10000000, 99999999)}`,
      c_start_time: isSigned ? dayFromToday(start) : '',
      c_end_time: isSigned ? dayFromToday(start + 365) : '',
      created_at: `${dayFromToday(start)} 09:00:00`,
      updated_at: `${dayFromToday(-randomInteger(1, 90))} ${randomInteger(10, 18)}:00:00`,
    }
    const { id } = clients.insert(record)
    assignStaff(3, id, host, 10, 27)
    refreshSearch(3, id)
  }

  for (let n = 0; n < counts.projects; n++) {
    const host = pickOne(lawyers)
    const kind = pickOne(['常年法律顾问', '专项法律服务', '尽职调查', '股权激励', '合规体系建设'])
    const start = -randomInteger(5, 350)
    const funding = randomInteger(2, 60) * 500_000
    const record: Partial<Project> = {
      org_id: advisory.id,
      user_id: host.id,
      pr_code: randomCode(),
      pr_name: `${pickOne(cities)}${pickOne(clientNames.brands)}${pickOne(trades)}${kind}`,
      ...projectTypeFields(kind),
      degree: randomInteger(0, 5) ? 1 : 2,
      funding,
      w_fee: (4 + Math.ceil(randomInteger(2, 60) / 10)) * (funding / 10),
      start_time: dayFromToday(start),
      end_time: randomInteger(0, 5) ? dayFromToday(start + randomInteger(180, 400)) : '',
      created_at: `${dayFromToday(start)} 09:00:00`,
      updated_at: `${dayFromToday(-randomInteger(1, 90))} ${randomInteger(10, 18)}:00:00`,
    }
    if (kind === '常年法律顾问') record.end_time = dayFromToday(start + 365)
    record.pr_status = record.end_time && record.end_time < dayFromToday(0) ? 2 : 1
    const { id } = projects.insert(record)
    assignStaff(2, id, host, 8, 9)
    refreshSearch(2, id)
  }

  for (let n = 0; n < counts.cases; n++) {
    const host = pickOne(lawyers)
    const type = pickOne<CaseType>([1, 1, 1, 2, 2, 2, 3, 4, 5])
    const cause = pickOne(causes[type]!)
    const criminal = type === 4
    const clientName = criminal ? randomPerson() : randomInteger(0, 1) ? randomCompany() : randomPerson()
    const opponentName = criminal
      ? ''
      : type === 5
        ? `${pickOne(cities)}市${cause === '工伤认定' ? '人力资源和社会保障局' : '市场监督管理局'}`
        : randomInteger(0, 1)
          ? randomCompany(opponentNames)
          : randomPerson(opponentNames)
    // Only people divorce or inherit, and a labour dispute is between a person and a company.
    const companyCount = [clientName, opponentName].filter((name) => name.endsWith('公司')).length
    const fits = /^(离婚|继承)/.test(cause) ? !companyCount : !cause.startsWith('劳动') || companyCount === 1
    const anyou = fits ? cause : type === 3 ? '服务合同争议' : '民间借贷纠纷'
    const [process_code, process_text] = pickOne(procedures[type]!)
    const randomCourt = type === 3 || process_code === 'investigation' ? undefined : pickOne(courtCodes)
    const courtCode = type === 5 ? administrativeCourts[opponentName.slice(0, 2)] : randomCourt
    const serial = courtCode ? randomInteger(100, 9999) : 0
    const start = -randomInteger(3, 500)
    const data = courtCode ? createProcedureData(courtCode, type, process_code, dayFromToday(start), serial) : { anhao: '' }
    const g_status: Case['g_status'] = start < -300 ? pickOne([2, 3, 3]) : pickOne([1, 1, 1, 1, 2])
    const w_fee = (type > 3 ? randomInteger(10, 50) : randomInteger(5, 300)) * 100_000
    const closingFields = { j_time: dayFromToday(Math.round(start / 2)), ja_status: n % closingStates.length }
    const archivingFields = { g_time: dayFromToday(Math.round(start / 4)), g_address: `档案室 A 区 ${(n % 20) + 1} 号柜` }
    const record: Partial<Case> = {
      org_id: litigation.id,
      user_id: host.id,
      case_code: randomCode(),
      case_name: criminal ? `${clientName}涉嫌${anyou}案` : `${shortenName(clientName)}诉${shortenName(opponentName)}${anyou}案`,
      type,
      anyou,
      anhao: data.anhao,
      process_text,
      g_status,
      ...(g_status > 1 && closingFields),
      ...(g_status > 2 && archivingFields),
      degree: randomInteger(0, 7) ? 1 : 2,
      pr_time: dayFromToday(start),
      c_amount: criminal ? 0 : (w_fee / 100) * randomInteger(800, 3000),
      w_fee,
      created_at: `${dayFromToday(start)} 09:00:00`,
      updated_at: `${dayFromToday(-randomInteger(1, Math.min(90, -start)))} ${randomInteger(10, 18)}:${randomInteger(10, 59)}:00`,
    }
    const { id } = cases.insert(record)
    parties.insert({ cid: id, dsr_type: clientName.endsWith('公司') ? 2 : 1, type: 1, name: clientName, c_type: criminal ? 221 : 111 })
    if (opponentName) parties.insert({ cid: id, dsr_type: opponentName.length > 4 ? 2 : 1, type: 2, name: opponentName, c_type: 121 })
    caseProcedures.insert({ cid: id, process_code, process_text, data, created_at: record.created_at })
    saveCharges(1, id, JSON.stringify([{ charge_type: 1, pay_type: 1, contract_amount: w_fee / 100 }]))
    const isPaid = g_status > 1 || randomInteger(0, 1)
    // A third of the unpaid fees is due in two halves.
    const instalmentAmounts = isPaid || n % 3 ? [w_fee] : [w_fee / 2, w_fee / 2]
    const dueDayOf = (at: number) => start + 30 + at * 60
    addReceivable(
      {
        linktype: 1,
        linkid: id,
        title: '合同律师费',
        r_amount: w_fee,
        effective_amount: Math.round(w_fee * 0.7),
        created_at: record.created_at,
      },
      host.id,
      instalmentAmounts.map((amount, at) => ({
        amount,
        r_date: dayFromToday(dueDayOf(at)),
        ...((isPaid || at < instalmentAmounts.length - 1) && { status: 2, date_r: dayFromToday(Math.min(dueDayOf(at), -1)) }),
      })),
    )
    assignStaff(1, id, host, 6, 7)
    refreshSearch(1, id)
    const status = pickOne([2, 2, 2, 2, 1, 0, -1, undefined])
    if (status === undefined) continue
    // Some archived cases are locked against later changes.
    seedFiling(firm, [1, id], status as ApprovalStatus, host.id, n + 1, status === 2 && g_status > 2 && n % 5 === 0 ? 1 : 0)
    if (status !== 2) continue
    if (g_status > 1) seedCaseRequest(8, id, 2, closingFields.j_time, closingFields)
    else if (n % 8 === 0) seedCaseRequest(8, id, 1, dayFromToday(-1), { j_time: dayFromToday(-1), ja_status: 0 })
    if (g_status > 2) seedCaseRequest(9, id, 2, archivingFields.g_time, archivingFields)
  }
}
