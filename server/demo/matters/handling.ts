import { sealTerm } from '../../../src/domain/matters/court/preservations.ts'
import { caseProcedures, parties } from '../../matters/caseParts.ts'
import { trials } from '../../matters/court/hearings.ts'
import { preservations } from '../../matters/court/preservations.ts'
import { refreshSearch } from '../../matters/forms/matterForms.ts'
import { contacts } from '../../matters/handling/contacts.ts'
import { stages } from '../../matters/handling/stages.ts'
import { type Case, type Client, cases, clients, type MatterType, projects, workers } from '../../matters/matters.ts'
import { saveCharges } from '../../money/charges.ts'
import { addReceivable } from '../../money/receivables.ts'
import type { User } from '../../people/accounts.ts'
import { addItem, type ScheduleItem } from '../../schedule/items.ts'
import { randomCode } from '../../storage/secrets.ts'
import { now } from '../../time.ts'
import type { DemoFirm } from '../people.ts'
import { addHours, busyIdsBetween, createProcedureData, moveToWorkday } from '../schedule/hearings.ts'
import { dayFromToday } from '../units.ts'
import { projectTypeFields, toCustomValues } from './matters.ts'

interface HandlingStage {
  name: string
  /** Days from today. */
  from: number
  to: number
  count: number
  steps: [title: string, content?: string][]
}
/** The stages of a dispute about a plant, with their records. */
const handlingStages: HandlingStage[] = [
  {
    name: '诉前准备',
    from: -415,
    to: -345,
    count: 22,
    steps: [
      ['收集施工合同与补充协议', '缺第三份补充协议的盖章页，已请工程部查找'],
      ['核对工程签证单', '本批 36 份，4 份没有监理签字'],
      ['会同监理查看现场', '屋面渗漏、地坪开裂，已拍照并录像'],
      ['起草催告函'],
      ['与委托人沟通诉讼方案', '先保全，再起诉；鉴定申请与诉状一并提交'],
      ['查询对方财产线索', '两个银行账户、一处在建厂房'],
      ['测算逾期竣工违约金'],
    ],
  },
  {
    name: '一审',
    from: -340,
    to: -165,
    count: 44,
    steps: [
      ['提交起诉状和证据目录', '证据共七组，原件由何晓雨保管'],
      ['缴纳诉讼费'],
      ['联系承办法官', '排期较满，预计下月开庭'],
      ['补充证据', '新增监理日志和会议纪要'],
      ['参加鉴定机构摇号', '选定浙江求实工程造价咨询有限公司'],
      ['陪同鉴定人员勘查现场'],
      ['整理质证意见', '对方提交的签证单有三份日期前后矛盾'],
      ['开庭审理', '余杭区法院第二法庭'],
      ['庭后提交代理词'],
      ['向委托人报告进展'],
      ['核对造价鉴定意见稿', '钢结构部分少计 12 吨，已提书面异议'],
    ],
  },
  {
    name: '二审',
    from: -160,
    to: -75,
    count: 26,
    steps: [
      ['分析一审判决', '违约金只支持了六成，其余诉请全部支持'],
      ['起草答辩状'],
      ['与委托人讨论和解底线', '不低于 2100 万元，三个月内付清'],
      ['阅卷', '上诉人新提交两份证据'],
      ['参加二审调解', '双方差距约 300 万元，未成'],
      ['提交书面代理意见'],
    ],
  },
  {
    name: '执行',
    from: -70,
    to: 20,
    count: 28,
    steps: [
      ['申请强制执行', '附生效证明和财产线索清单'],
      ['与执行法官联系', '账户已冻结 640 万元'],
      ['查询被执行人名下不动产'],
      ['申请评估在建厂房'],
      ['约谈被执行人', '愿意分四期付款，需提供担保'],
      ['核对到账款项'],
      ['向委托人报告执行进展'],
    ],
  },
]

/** A client with a project and two cases, one of them handled over more than a year in four stages. */
export function seedHandling(
  { firm, litigation, advisory, people }: DemoFirm,
  { freightCase, furnitureClient }: { freightCase: Case; furnitureClient: Client },
) {
  const chen = people.陈立!
  const zhou = people.周敏!
  const lu = people.陆青!
  const he = people.何晓雨!
  const assignStaff = (type: MatterType, matter_id: number, roles: [User, number][]) => {
    for (const [user, role_id] of roles) workers.insert({ type, matter_id, user_id: user.id, role_id })
  }
  const addContact = (linktype: 2 | 3, linkid: number, name: string, job: string, mobile: string, email: string) =>
    contacts.insert({ linktype, linkid, name, job, mobile, email, sex: 0, client_uid: 0 })

  clients.update(furnitureClient.id, {
    c_num: 'KH-0001',
    legal_per: '沈国良',
    address: '杭州市余杭区良渚街道平安路 18 号',
    contact: '0571-88230018',
    from_text: '老客户介绍',
    degree: 4,
    custom: toCustomValues(3, { 企业规模: '中型', 开票信息: '增值税专用发票，随季度顾问费开具' }),
  })
  addContact(3, furnitureClient.id, '沈国良', '董事长', '13900010001', 'shen@hean.example.com')
  addContact(3, furnitureClient.id, '姚思远', '法务经理', '13900010002', 'yao@hean.example.com')
  addContact(3, furnitureClient.id, '财务部', '', '', '')

  const complianceProject = projects.insert({
    org_id: advisory.id,
    user_id: lu.id,
    pr_code: randomCode(),
    pr_name: '禾岸家居供应链合同合规专项',
    ...projectTypeFields('专项法律服务'),
    custom: toCustomValues(2, { 服务方式: '驻场,定期走访', 报告提交日期: dayFromToday(30) }),
    p_num: 'XM-0021',
    pr_status: 1,
    stage_text: '合同审查',
    funding: 18_000_000,
    w_fee: 18_000_000,
    cl_id: furnitureClient.id,
    start_time: dayFromToday(-120),
    end_time: dayFromToday(60),
    created_at: `${dayFromToday(-120)} 10:00:00`,
    updated_at: now(),
  })
  assignStaff(2, complianceProject.id, [
    [lu, 8],
    [chen, 9],
  ])
  addContact(2, complianceProject.id, '姚思远', '法务经理', '13900010002', 'yao@hean.example.com')
  addContact(2, complianceProject.id, '蒋宁', '采购总监', '13900010003', '')
  const [diligenceStage, reviewStage] = ['尽职调查', '合同审查', '制度落地'].map(
    (name, at) => stages.insert({ type: 2, cid: complianceProject.id, name, active: at === 1 ? 1 : 0 }).id,
  )
  refreshSearch(2, complianceProject.id)
  const addWork = (days: number, title: string, content: string, otherFields: Partial<ScheduleItem>) =>
    addItem({
      org_id: firm.id,
      user_id: lu.id,
      title,
      content,
      htime: moveToWorkday(`${dayFromToday(days)} 10:00`),
      hstatus: days < 0 ? 1 : 0,
      huser: lu.id,
      ...otherFields,
    })
  const ofProject = { type: 2, linkid: complianceProject.id } as const
  addWork(-100, '访谈采购、仓储和财务部门', '12 份访谈记录已归档', { ...ofProject, stage: diligenceStage })
  addWork(-20, '审阅 2026 年度采购框架合同', '付款条件和违约责任需重写', { ...ofProject, stage: reviewStage })
  addWork(4, '讨论供应商合同范本', '', { ...ofProject, stage: reviewStage })
  addWork(-40, '季度回访', '对发货索赔流程提出改进建议', { type: 3, linkid: furnitureClient.id })
  addWork(9, '续签顾问合同', '合同下季度到期，先报价再约面谈', { type: 3, linkid: furnitureClient.id })

  const plantCase = cases.insert({
    org_id: litigation.id,
    user_id: chen.id,
    case_code: randomCode(),
    case_name: '禾岸家居诉宏图建设厂房施工合同纠纷案',
    type: 2,
    degree: 2,
    g_status: 1,
    anyou: '建设工程施工合同纠纷',
    process_text: '执行',
    pr_time: dayFromToday(-420),
    c_amount: 2_360_000_000,
    w_fee: 38_000_000,
    created_at: `${dayFromToday(-420)} 10:00:00`,
    updated_at: now(),
  })
  assignStaff(1, plantCase.id, [
    [chen, 6],
    [zhou, 7],
    [he, 7],
  ])
  for (const [name, type, c_type] of [
    [furnitureClient.name, 1, 111],
    ['宏图建设集团有限公司', 2, 121],
    ['浙江恒昱工程监理有限公司', 2, 131],
  ] as const)
    parties.insert({ cid: plantCase.id, dsr_type: 2, name, type, c_type })
  saveCharges(1, plantCase.id, JSON.stringify([{ charge_type: 1, pay_type: 2, contract_amount: 380000 }]))
  const feeInstalments = [
    [18_000_000, -410],
    [10_000_000, -150],
    [6_000_000, -60],
    [4_000_000, 30],
  ] as const
  addReceivable(
    {
      linktype: 1,
      linkid: plantCase.id,
      title: '合同律师费',
      r_amount: plantCase.w_fee,
      effective_amount: plantCase.w_fee * 0.8,
      created_at: plantCase.created_at,
    },
    chen.id,
    feeInstalments.map(([amount, due]) => ({
      amount,
      r_date: dayFromToday(due),
      ...(due < 0 && { status: 2, date_r: dayFromToday(due + 5) }),
    })),
  )
  for (const [process_code, process_text, serial, start] of [
    ['first', '一审', 8842, -340],
    ['second', '二审', 2087, -160],
    ['execution', '执行', 5321, -70],
  ] as const) {
    const procedureData = createProcedureData('浙0110', plantCase.type, process_code, dayFromToday(start), serial)
    caseProcedures.insert({
      cid: plantCase.id,
      process_code,
      process_text,
      data: { ...procedureData, ...(process_code !== 'execution' && { trail: 2 }) },
      created_at: `${dayFromToday(start)} 10:00:00`,
    })
    cases.update(plantCase.id, { anhao: procedureData.anhao })
  }
  const preservationFields = {
    cid: plantCase.id,
    user_id: chen.id,
    applicant: furnitureClient.name,
    respondent: '宏图建设集团有限公司',
    unit: '杭州市余杭区人民法院',
    p_type: 1,
    bq_amount: 1_180_000_000,
    status: 2,
    remind_type: 3,
  }
  // Two accounts: for the one the seal was renewed, for the other that is due.
  preservations.insert({
    ...preservationFields,
    cf_date: dayFromToday(-368),
    cf_d_date: dayFromToday(-3),
    remind_date: dayFromToday(330),
    xf_date: [{ xf_date: dayFromToday(-5), xf_d_date: dayFromToday(360) }],
    xf_d_date: dayFromToday(360),
  })
  preservations.insert({
    ...preservationFields,
    cf_date: dayFromToday(-345),
    ...sealTerm(1, dayFromToday(-345)),
    reminded: sealTerm(1, dayFromToday(-345))!.remind_date,
  })
  refreshSearch(1, plantCase.id)
  for (const { id } of [freightCase, plantCase]) cases.update(id, { cl_id: furnitureClient.id, link_pr: complianceProject.id })

  for (const { name, from, to, count, steps } of handlingStages) {
    const stage = stages.insert({ type: 1, cid: plantCase.id, name, active: name === '执行' ? 1 : 0 }).id
    for (let n = 0; n < count; n++) {
      const days = from + Math.round(((to - from) * n) / (count - 1))
      const [title, content = ''] = steps[n % steps.length]!
      const isHearing = title === '开庭审理'
      const time = `${dayFromToday(days)} ${['09:30', '10:30', '14:00', '15:30', '16:30'][n % 5]}`
      const htime = isHearing || days > 0 ? moveToWorkday(time) : time
      const busyIds = days > 0 ? busyIdsBetween(htime, addHours(htime, 1)) : []
      const freeColleagues = [chen, zhou, he].filter(({ id }) => !busyIds.includes(String(id)))
      const huser = (isHearing ? chen : (freeColleagues[n % freeColleagues.length] ?? he)).id
      if (isHearing) trials.insert({ cid: plantCase.id, start_time: htime, type: 3, lawyers: huser, address: content })
      addItem({
        org_id: firm.id,
        user_id: chen.id,
        title,
        // A planned step has no content yet.
        content: days > 0 ? '' : content,
        type: 1,
        linkid: plantCase.id,
        stage,
        htime,
        hstatus: days < 0 ? 1 : 0,
        huser,
        assit: n % 4 || !freeColleagues.includes(he) ? '' : String(he.id),
      })
    }
  }
}
