import type { CaseType } from '../../../src/domain/matters/caseTypes.ts'
import { caseProcedures, parties } from '../../matters/caseParts.ts'
import { linkCases } from '../../matters/cases/links.ts'
import { strategies } from '../../matters/cases/strategies.ts'
import { refreshSearch } from '../../matters/forms/matterForms.ts'
import { type Case, cases, workers } from '../../matters/matters.ts'
import { saveCharges } from '../../money/charges.ts'
import { randomCode } from '../../storage/secrets.ts'
import { seedCaseRequest, seedFiling } from '../money/requests.ts'
import type { DemoFirm } from '../people.ts'
import { dayFromToday } from '../units.ts'
import { toCustomValues } from './matters.ts'

/** The status of a request: 0 a draft, 1 under review, 2 passed, -1 refused. */
type Status = 0 | 1 | 2 | -1
interface CaseExample {
  name: string
  anyou: string
  sides: [ours: string, other: string]
  /** In yuan, like `fee`. */
  stake: number
  fee: number
  filingStatus?: Status
  closingStatus?: Status
  archivingStatus?: Status
  /** The host, if not 陈立 with 周敏. */
  host?: string
}

/** One case for each state in which a firm's cases can be. */
const caseExamples: CaseExample[] = [
  {
    name: '海川服饰诉博闻文化著作权许可使用合同纠纷案',
    anyou: '著作权许可使用合同纠纷',
    sides: ['海川服饰有限公司', '杭州博闻文化传媒有限公司'],
    stake: 260000,
    fee: 18000,
  },
  {
    name: '郑思远与青屿餐饮劳动争议案',
    anyou: '劳动争议',
    sides: ['郑思远', '杭州青屿餐饮管理有限公司'],
    stake: 94600,
    fee: 8000,
    filingStatus: 0,
  },
  {
    name: '恒昱新材料诉拓野科技承揽合同纠纷案',
    anyou: '承揽合同纠纷',
    sides: ['宁波恒昱新材料有限公司', '杭州拓野科技有限公司'],
    stake: 438000,
    fee: 26000,
    filingStatus: 1,
  },
  {
    name: '韩敏与松间装饰装修合同纠纷案',
    anyou: '装饰装修合同纠纷',
    sides: ['韩敏', '杭州松间装饰工程有限公司'],
    stake: 172500,
    fee: 12000,
    filingStatus: -1,
  },
  {
    name: '启衡医疗器械诉星澜科技买卖合同纠纷案',
    anyou: '买卖合同纠纷',
    sides: ['嘉兴启衡医疗器械有限公司', '苏州星澜科技有限公司'],
    stake: 613000,
    fee: 36000,
    filingStatus: 2,
  },
  {
    name: '南溪食品诉远汀物流仓储合同纠纷案',
    anyou: '仓储合同纠纷',
    sides: ['湖州南溪食品有限公司', '杭州远汀物流有限公司'],
    stake: 486200,
    fee: 28000,
    filingStatus: 2,
    closingStatus: 0,
  },
  {
    name: '明川建设诉远汀置业工程款纠纷案',
    anyou: '建设工程施工合同纠纷',
    sides: ['绍兴明川建设有限公司', '远汀置业有限公司'],
    stake: 3860000,
    fee: 120000,
    filingStatus: 2,
    closingStatus: 1,
  },
  {
    name: '冯海波与萧涛民间借贷纠纷案',
    anyou: '民间借贷纠纷',
    sides: ['冯海波', '萧涛'],
    stake: 280000,
    fee: 16000,
    filingStatus: 2,
    closingStatus: -1,
  },
  {
    name: '海川服饰诉鲲远物流服务合同纠纷案',
    anyou: '服务合同纠纷',
    sides: ['海川服饰有限公司', '鲲远物流有限公司'],
    stake: 625000,
    fee: 36000,
    filingStatus: 2,
    closingStatus: 2,
    host: '沈一帆',
  },
  {
    name: '许静与许峰继承纠纷案',
    anyou: '继承纠纷',
    sides: ['许静', '许峰'],
    stake: 1350000,
    fee: 60000,
    filingStatus: 2,
    closingStatus: 2,
    archivingStatus: 0,
  },
  {
    name: '禾岸家居诉星澜新材料买卖合同纠纷案',
    anyou: '买卖合同纠纷',
    sides: ['杭州禾岸家居有限公司', '宁波星澜新材料有限公司'],
    stake: 578400,
    fee: 34000,
    filingStatus: 2,
    closingStatus: 2,
    archivingStatus: 1,
  },
  {
    name: '唐晓宇与青屿建设提供劳务者受害责任纠纷案',
    anyou: '提供劳务者受害责任纠纷',
    sides: ['唐晓宇', '绍兴青屿建设有限公司'],
    stake: 236800,
    fee: 15000,
    filingStatus: 2,
    closingStatus: 2,
    archivingStatus: -1,
  },
  {
    name: '启衡建设诉博闻食品厂房租赁合同纠纷案',
    anyou: '房屋租赁合同纠纷',
    sides: ['启衡建设集团有限公司', '湖州博闻食品有限公司'],
    stake: 896000,
    fee: 48000,
    filingStatus: 2,
    closingStatus: 2,
    archivingStatus: 2,
  },
]
const archivePlace = '档案室 B 区 3 排 12 号'

export function seedCaseExamples({ firm, litigation, people }: DemoFirm, { freightCase }: { freightCase: Case }) {
  const chen = people.陈立!
  const zhou = people.周敏!
  for (const [at, { name, anyou, sides, stake, fee, filingStatus, closingStatus, archivingStatus, host }] of caseExamples.entries()) {
    const start = -300 + at * 12
    // `suc_amount` is 80 % of the stake, `actual_receipt` 50 %.
    const closingFields =
      closingStatus === 2 ? { ja_status: at % 3, j_time: dayFromToday(-30 + at), suc_amount: stake * 80, actual_receipt: stake * 50 } : {}
    const archivingFields = archivingStatus === 2 ? { g_time: dayFromToday(-5), g_address: archivePlace, g_user: zhou.id } : {}
    const anhao = `（${dayFromToday(start).slice(0, 4)}）浙0106民初${3100 + at * 37}号`
    const createdCase = cases.insert({
      ...closingFields,
      ...archivingFields,
      org_id: litigation.id,
      user_id: people[host ?? '陈立']!.id,
      case_code: randomCode(),
      case_name: name,
      type: (sides.every((side) => side.length > 4) ? 2 : 1) satisfies CaseType,
      anyou,
      anhao,
      degree: 1,
      g_status: archivingStatus === 2 ? 3 : closingStatus === 2 ? 2 : 1,
      process_text: '一审',
      pr_time: dayFromToday(start),
      c_amount: stake * 100,
      w_fee: fee * 100,
      created_at: `${dayFromToday(start)} 09:30:00`,
      updated_at: `${dayFromToday(-20)} 09:30:${String(at).padStart(2, '0')}`,
    })
    const { id: cid } = createdCase
    for (const [which, side] of sides.entries())
      parties.insert({ cid, name: side, type: which ? 2 : 1, c_type: which ? 121 : 111, dsr_type: side.length > 4 ? 2 : 1 })
    caseProcedures.insert({
      cid,
      process_code: 'first',
      process_text: '一审',
      data: {
        anhao,
        unit_type: 1,
        unit_name: '杭州市西湖区人民法院',
        ...(closingStatus === 2 && { trail: 2, cj_time: dayFromToday(-45 + at) }),
      },
      created_at: createdCase.created_at,
    })
    saveCharges(1, cid, JSON.stringify([{ charge_type: 1, pay_type: 1, contract_amount: fee }]))
    const staff = host ? [people[host]!] : [chen, zhou]
    for (const [which, user] of staff.entries()) workers.insert({ type: 1, matter_id: cid, user_id: user.id, role_id: 6 + which })
    refreshSearch(1, cid)

    if (filingStatus === undefined) continue
    seedFiling(firm, [1, cid], filingStatus, chen.id, 401 + at)
    if (closingStatus !== undefined)
      seedCaseRequest(8, cid, closingStatus, closingFields.j_time ?? dayFromToday(-2), {
        j_time: closingFields.j_time ?? dayFromToday(-2),
        ja_status: closingFields.ja_status ?? 1,
      })
    if (archivingStatus !== undefined)
      seedCaseRequest(9, cid, archivingStatus, archivingFields.g_time ?? dayFromToday(-1), {
        g_time: archivingFields.g_time ?? dayFromToday(-1),
        g_address: archivePlace,
      })
  }
  completeFreightCase(freightCase)
}

/** Completes the freight case: linked cases, fees of several kinds, own fields and what the lawyers think of it. */
function completeFreightCase({ id: cid }: Case) {
  for (const case_name of ['禾岸家居诉宏图建设厂房施工合同纠纷案', '海川服饰诉鲲远物流服务合同纠纷案'])
    linkCases(cid, cases.find({ case_name })!.id)
  const custom = toCustomValues(1, {
    对方律师: '蒋文博',
    对方律所: '浙江衡远律师事务所',
    风险等级: '中',
    争议焦点: '违约责任,损失金额',
    举证期限: dayFromToday(1),
    运单号: 'KY20260518-0093',
  })
  cases.update(cid, {
    custom,
    custom_tag: '运输',
    stage_text: '一审审理中',
    from_text: '老客户介绍',
    fee_subject: '定制家具 36 套',
    charge_desc: '基础代理费加风险收费',
    case_mark: '对方已投保物流责任险，留意保险公司的答辩意见。',
  })
  saveCharges(
    1,
    cid,
    JSON.stringify([
      { charge_type: 1, pay_type: 2, contract_amount: 68000 },
      { charge_type: 2, pay_type: 4, risk_rate_type: 2, rate: 8, yg_zx_amount: 900000, fixed_amount: 10000 },
    ]),
  )
  for (const [difficulty, solution, result] of [
    ['对方主张托运人包装不当', '调取仓库出货监控和包装验收单，申请仓管员出庭作证', ''],
    ['货损金额没有第三方凭证', '申请司法鉴定；同时整理同批次产品的销售发票作为参照', '法院已同意鉴定，机构下周选定'],
  ] as const)
    strategies.insert({ cid, difficulty, solution, result })
}
