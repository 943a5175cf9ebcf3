import { sealTerm } from '../../../src/domain/matters/court/preservations.ts'
import { caseProcesses, parties } from '../../matters/caseParts.ts'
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
import type { Firm } from '../people.ts'
import { atCourt, busyBetween, hoursLater, inSession } from '../schedule/hearings.ts'
import { day } from '../units.ts'
import { ownValues, projectType } from './matters.ts'

interface Handled {
  name: string
  /** Days from today. */
  from: number
  to: number
  count: number
  steps: [title: string, content?: string][]
}
/** The stages of a dispute about a plant, with their records. */
const handled: Handled[] = [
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
export function seedHandling({ firm, litigation, advisory, people }: Firm, { freight, buyer }: { freight: Case; buyer: Client }) {
  const chen = people.陈立!
  const zhou = people.周敏!
  const lu = people.陆青!
  const he = people.何晓雨!
  const staff = (type: MatterType, matter_id: number, roles: [User, number][]) => {
    for (const [user, role_id] of roles) workers.insert({ type, matter_id, user_id: user.id, role_id })
  }
  const contact = (linktype: 2 | 3, linkid: number, name: string, job: string, mobile: string, email: string) =>
    contacts.insert({ linktype, linkid, name, job, mobile, email, sex: 0, client_uid: 0 })

  clients.update(buyer.id, {
    c_num: 'KH-0001',
    legal_per: '沈国良',
    address: '杭州市余杭区良渚街道平安路 18 号',
    contact: '0571-88230018',
    from_text: '老客户介绍',
    degree: 4,
    custom: ownValues(3, { 企业规模: '中型', 开票信息: '增值税专用发票，随季度顾问费开具' }),
  })
  contact(3, buyer.id, '沈国良', '董事长', '13900010001', 'shen@hean.example.com')
  contact(3, buyer.id, '姚思远', '法务经理', '13900010002', 'yao@hean.example.com')
  contact(3, buyer.id, '财务部', '', '', '')

  const project = projects.insert({
    org_id: advisory.id,
    user_id: lu.id,
    pr_code: randomCode(),
    pr_name: '禾岸家居供应链合同合规专项',
    ...projectType('专项法律服务'),
    custom: ownValues(2, { 服务方式: '驻场,定期走访', 报告提交日期: day(30) }),
    p_num: 'XM-0021',
    pr_status: 1,
    stage_text: '合同审查',
    funding: 18_000_000,
    w_fee: 18_000_000,
    cl_id: buyer.id,
    start_time: day(-120),
    end_time: day(60),
    created_at: `${day(-120)} 10:00:00`,
    updated_at: now(),
  })
  staff(2, project.id, [
    [lu, 8],
    [chen, 9],
  ])
  contact(2, project.id, '姚思远', '法务经理', '13900010002', 'yao@hean.example.com')
  contact(2, project.id, '蒋宁', '采购总监', '13900010003', '')
  const [diligence, review] = ['尽职调查', '合同审查', '制度落地'].map(
    (name, at) => stages.insert({ type: 2, cid: project.id, name, active: at === 1 ? 1 : 0 }).id,
  )
  refreshSearch(2, project.id)
  const work = (days: number, title: string, content: string, more: Partial<ScheduleItem>) =>
    addItem({
      org_id: firm.id,
      user_id: lu.id,
      title,
      content,
      htime: inSession(`${day(days)} 10:00`),
      hstatus: days < 0 ? 1 : 0,
      huser: lu.id,
      ...more,
    })
  const ofProject = { type: 2, linkid: project.id } as const
  work(-100, '访谈采购、仓储和财务部门', '12 份访谈记录已归档', { ...ofProject, stage: diligence })
  work(-20, '审阅 2026 年度采购框架合同', '付款条件和违约责任需重写', { ...ofProject, stage: review })
  work(4, '讨论供应商合同范本', '', { ...ofProject, stage: review })
  work(-40, '季度回访', '对发货索赔流程提出改进建议', { type: 3, linkid: buyer.id })
  work(9, '续签顾问合同', '合同下季度到期，先报价再约面谈', { type: 3, linkid: buyer.id })

  const plant = cases.insert({
    org_id: litigation.id,
    user_id: chen.id,
    case_code: randomCode(),
    case_name: '禾岸家居诉宏图建设厂房施工合同纠纷案',
    type: 2,
    degree: 2,
    g_status: 1,
    anyou: '建设工程施工合同纠纷',
    process_text: '执行',
    pr_time: day(-420),
    c_amount: 2_360_000_000,
    w_fee: 38_000_000,
    created_at: `${day(-420)} 10:00:00`,
    updated_at: now(),
  })
  staff(1, plant.id, [
    [chen, 6],
    [zhou, 7],
    [he, 7],
  ])
  for (const [name, type, c_type] of [
    [buyer.name, 1, 111],
    ['宏图建设集团有限公司', 2, 121],
    ['浙江恒昱工程监理有限公司', 2, 131],
  ] as const)
    parties.insert({ cid: plant.id, dsr_type: 2, name, type, c_type })
  saveCharges(1, plant.id, JSON.stringify([{ charge_type: 1, pay_type: 2, contract_amount: 380000 }]))
  const fees = [
    [18_000_000, -410],
    [10_000_000, -150],
    [6_000_000, -60],
    [4_000_000, 30],
  ] as const
  addReceivable(
    {
      linktype: 1,
      linkid: plant.id,
      title: '合同律师费',
      r_amount: plant.w_fee,
      effective_amount: plant.w_fee * 0.8,
      created_at: plant.created_at,
    },
    chen.id,
    fees.map(([amount, due]) => ({ amount, r_date: day(due), ...(due < 0 && { status: 2, date_r: day(due + 5) }) })),
  )
  for (const [process_code, process_text, serial, start] of [
    ['first', '一审', 8842, -340],
    ['second', '二审', 2087, -160],
    ['execution', '执行', 5321, -70],
  ] as const) {
    const court = atCourt('浙0110', plant.type, process_code, day(start), serial)
    caseProcesses.insert({
      cid: plant.id,
      process_code,
      process_text,
      data: { ...court, ...(process_code !== 'execution' && { trail: 2 }) },
      created_at: `${day(start)} 10:00:00`,
    })
    cases.update(plant.id, { anhao: court.anhao })
  }
  const frozen = {
    cid: plant.id,
    user_id: chen.id,
    applicant: buyer.name,
    respondent: '宏图建设集团有限公司',
    unit: '杭州市余杭区人民法院',
    p_type: 1,
    bq_amount: 1_180_000_000,
    status: 2,
    remind_type: 3,
  }
  // Two accounts: for the one the seal was renewed, for the other that is due.
  preservations.insert({
    ...frozen,
    cf_date: day(-368),
    cf_d_date: day(-3),
    remind_date: day(330),
    xf_date: [{ xf_date: day(-5), xf_d_date: day(360) }],
    xf_d_date: day(360),
  })
  preservations.insert({ ...frozen, cf_date: day(-345), ...sealTerm(1, day(-345)), reminded: sealTerm(1, day(-345))!.remind_date })
  refreshSearch(1, plant.id)
  for (const { id } of [freight, plant]) cases.update(id, { cl_id: buyer.id, link_pr: project.id })

  for (const { name, from, to, count, steps } of handled) {
    const stage = stages.insert({ type: 1, cid: plant.id, name, active: name === '执行' ? 1 : 0 }).id
    for (let n = 0; n < count; n++) {
      const days = from + Math.round(((to - from) * n) / (count - 1))
      const [title, content = ''] = steps[n % steps.length]!
      const isHearing = title === '开庭审理'
      const time = `${day(days)} ${['09:30', '10:30', '14:00', '15:30', '16:30'][n % 5]}`
      const htime = isHearing || days > 0 ? inSession(time) : time
      const busy = days > 0 ? busyBetween(htime, hoursLater(htime, 1)) : []
      const free = [chen, zhou, he].filter(({ id }) => !busy.includes(String(id)))
      const huser = (isHearing ? chen : (free[n % free.length] ?? he)).id
      if (isHearing) trials.insert({ cid: plant.id, start_time: htime, type: 3, lawyers: huser, address: content })
      addItem({
        org_id: firm.id,
        user_id: chen.id,
        title,
        // A planned step has no content yet.
        content: days > 0 ? '' : content,
        type: 1,
        linkid: plant.id,
        stage,
        htime,
        hstatus: days < 0 ? 1 : 0,
        huser,
        assit: n % 4 || !free.includes(he) ? '' : String(he.id),
      })
    }
  }
}
