import { caseProcesses, parties } from '../../matters/caseParts.ts'
import { refreshSearch } from '../../matters/forms/matterForms.ts'
import { type Case, type Client, cases, type MatterType, type Project, projects, workers } from '../../matters/matters.ts'
import { saveCharges } from '../../money/charges.ts'
import { type Expense, expenses } from '../../money/expenses.ts'
import { invoices } from '../../money/invoices.ts'
import { addReceivable, shares } from '../../money/receivables.ts'
import type { User } from '../../people/accounts.ts'
import { randomCode } from '../../storage/secrets.ts'
import type { Firm } from '../people.ts'
import { atCourt } from '../schedule/hearings.ts'
import { day, yuan } from '../units.ts'
import { seedInvoiceRequest, seedRequest } from './requests.ts'

type Place = [type: MatterType, matter: { id: number }]

const reimbursed = { 无需报销: 0, 待报销: 1, 已报销: 2 } as const
const bearers = { 本人: 1, 客户: 2, 单位: 3 } as const

/** Expenses, income, its distribution and open receivables of the most complete matters. */
export function seedMoney(
  { firm, people }: Firm,
  { freight, labour, advice, buyer }: { freight: Case; labour: Case; advice: Project; buyer: Client },
) {
  const chen = people.陈立!
  const zhou = people.周敏!
  const lu = people.陆青!
  const caseCalled = (case_name: string) => cases.find({ case_name })!
  const compliance = projects.find({ pr_name: '禾岸家居供应链合同合规专项' })!

  /** A receivable in monthly instalments, of which the first `received` are paid. */
  const owed = (
    [linktype, { id: linkid }]: Place,
    title: string,
    amounts: number[],
    received = 0,
    { payer = buyer.name, ...more }: { payer?: string; remark?: string } = {},
  ) => {
    const r_amount = yuan(amounts.reduce((sum, amount) => sum + amount, 0))
    const plan = amounts.map((amount, at) => {
      const r_date = day(30 * (at - received) + 10)
      const isIn = at < received
      const invoiced = isIn && {
        status: 2 as const,
        date_r: r_date,
        kp_date: r_date,
        kp_amount: yuan(amount),
        fbid: seedInvoiceRequest(firm, payer, amount, 2, chen.id, { created_at: `${r_date} 10:20:00` }).id,
      }
      return { amount: yuan(amount), r_date, ...invoiced }
    })
    return addReceivable({ linktype, linkid, title, r_amount, effective_amount: Math.round(r_amount * 0.8), ...more }, chen.id, plan)
  }
  const share = ({ id: receivable_id }: { id: number }, type: string, user: User, amount: number, remark = '') =>
    shares.insert({ receivable_id, type, uid: user.id, amount: yuan(amount), distribute_date: day(-4), remark })
  const spent = (
    [linktype, { id: linkid }]: Place,
    title: string,
    amount: number,
    payer: keyof typeof bearers,
    rstatus: keyof typeof reimbursed,
    more: Partial<Expense> = {},
  ) =>
    expenses.insert({
      org_id: firm.id,
      linktype,
      linkid,
      title,
      amount: yuan(amount),
      hdate: day(-3),
      uid: chen.id,
      mark: '',
      feid: 0,
      payer: bearers[payer],
      rstatus: reimbursed[rstatus],
      ...more,
    })
  const application = (title: string, amount: number, status: 1 | 2, hdate: string) =>
    seedRequest(firm, { kind: 4, title, status, add_uid: chen.id, amount: yuan(amount), form: { hdate } }).id

  const fee = owed([1, freight], '合同律师费', [34000, 34000], 1, { remark: '第二期于一审判决后七日内支付' })
  share(fee, '案源', chen, 16320)
  share(fee, '办案', zhou, 20000, '庭审和质证由周敏负责')
  owed([1, freight], '风险收费', [72000])
  spent([1, freight], '差旅费', 1860.5, '单位', '待报销')
  spent([1, freight], '案件受理费', 16378, '客户', '无需报销', { hdate: day(-48) })
  spent([1, freight], '货损鉴定费', 12000, '客户', '待报销', { hdate: day(-20), uid: zhou.id })
  spent([1, freight], '打印装订费', 86.4, '本人', '无需报销', { hdate: day(-12), uid: zhou.id })
  spent([1, freight], '调档交通费', 213, '单位', '待报销', {
    hdate: day(-10),
    uid: zhou.id,
    feid: application('调档交通费', 213, 1, day(-10)),
  })
  spent([1, freight], '公证保全费', 1500, '单位', '已报销', { hdate: day(-35), feid: application('公证保全费', 1500, 2, day(-35)) })
  owed([1, labour], '合同律师费', [12000], 1, { payer: '林晓峰' })

  // An outlay of each state of filing: never filed, under review, passed.
  for (const name of [
    '海川服饰诉博闻文化著作权许可使用合同纠纷案',
    '恒昱新材料诉拓野科技承揽合同纠纷案',
    '启衡医疗器械诉星澜科技买卖合同纠纷案',
  ])
    spent([1, caseCalled(name)], '查档费', 120, '单位', '待报销')

  const first = caseCalled('启衡医疗器械诉星澜科技买卖合同纠纷案')
  const second = appealOf(first, chen)
  share(owed([1, first], '一审律师费', [36000], 1, { payer: '嘉兴启衡医疗器械有限公司' }), '办案', chen, 28800)
  share(owed([1, second], '二审律师费', [24000]), '办案', zhou, 9600)

  owed([2, advice], '顾问费', [60000, 60000], 1, { payer: '海川服饰有限公司' })
  const audit = owed([2, compliance], '专项服务费', [60000, 60000, 60000], 2)
  share(audit, '主办', lu, 72000)
  share(audit, '协办', chen, 36000)
  spent([2, compliance], '尽调差旅费', 3264.8, '单位', '待报销', { uid: lu.id })
  owed([3, buyer], '年度顾问费', [50000, 50000], 1)
  spent([3, buyer], '客户答谢会场地费', 4800, '单位', '待报销', { uid: lu.id })

  const invoice = (linktype: 2 | 3, linkid: number, type: 1 | 2, date: string, money: number, apply_uid_text: string) =>
    invoices.insert({
      linktype,
      linkid,
      type,
      date,
      apply_uid_text,
      mark: '',
      code: randomCode(),
      pr_id: compliance.id,
      title: buyer.name,
      money: yuan(money),
    })
  invoice(2, compliance.id, 1, day(-50), 60000, '陆青')
  invoice(2, compliance.id, 1, day(-20), 60000, '陆青')
  invoice(3, buyer.id, 2, day(-20), 50000, '陈立')
}

/** The second instance is a case of its own, whose name begins like that of the first. */
function appealOf(first: Case, host: User): Case {
  const { id, custom: _custom, ...kept } = first
  const judged = day(-24)
  const appealed = day(-12)
  const judgement = caseProcesses.find({ cid: id })!
  caseProcesses.update(judgement.id, { data: { ...judgement.data, trail: 2, cj_time: judged } })
  const data = atCourt('浙0106', first.type, 'second', appealed, 1946)
  const second = cases.insert({
    ...kept,
    case_code: randomCode(),
    case_name: `${first.case_name}二审`,
    process_text: '二审',
    anhao: data.anhao,
    w_fee: yuan(24000),
    pr_time: appealed,
    created_at: `${appealed} 10:00:00`,
  })
  saveCharges(1, second.id, JSON.stringify([{ charge_type: 1, pay_type: 1, contract_amount: 24000 }]))
  for (const { id: _id, ...party } of parties.all({ cid: id })) parties.insert({ ...party, cid: second.id })
  caseProcesses.insert({ cid: second.id, process_code: 'second', process_text: '二审', data, created_at: second.created_at })
  workers.insert({ type: 1, matter_id: second.id, user_id: host.id, role_id: 6 })
  refreshSearch(1, second.id)
  return second
}
