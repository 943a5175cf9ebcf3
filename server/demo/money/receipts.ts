import { storeFile } from '../../files/files.ts'
import { caseProcedures, parties } from '../../matters/caseParts.ts'
import { refreshSearch } from '../../matters/forms/matterForms.ts'
import { cases, workers } from '../../matters/matters.ts'
import { addReceiptApplication, confirmReceipt, filingOfMatter } from '../../money/applications.ts'
import { expenses } from '../../money/expenses.ts'
import { type Arrival, arrivals, type Payment } from '../../money/receipts.ts'
import { addReceivable, instalments } from '../../money/receivables.ts'
import type { User } from '../../people/accounts.ts'
import { randomCode, randomName } from '../../storage/secrets.ts'
import { now } from '../../time.ts'
import { createDocx } from '../docx.ts'
import type { DemoFirm } from '../people.ts'
import { dayFromToday, yuanToFen } from '../units.ts'

/** Payments by clients in every step: applied for, on the firm's account, claimed and confirmed. */
export function seedReceipts(firm: DemoFirm) {
  const { firm: org, people } = firm
  const chen = people.陈立!
  const shen = people.沈一帆!

  const seedReceivable = (case_name: string, title: string, host: User, ...amounts: [amount: number, due: number][]) => {
    const { id: linkid } = cases.find({ case_name })!
    const r_amount = yuanToFen(amounts.reduce((sum, [amount]) => sum + amount, 0))
    const plan = amounts.map(([amount, due]) => ({ amount: yuanToFen(amount), r_date: dayFromToday(due) }))
    const effective_amount = Math.round(r_amount * 0.8)
    const receivable = addReceivable({ linktype: 1, linkid, title, r_amount, effective_amount }, host.id, plan)
    const parts = instalments.all({ receivable_id: receivable.id }).map((instalment) => ({ instalment, receivable }))
    return { title, ...filingOfMatter(1, linkid), parts }
  }
  const createPayment = (payer: string, amount: number, days: number, otherFields: Partial<Payment> = {}): Payment => ({
    payer,
    amount: yuanToFen(amount),
    sk_date: dayFromToday(days),
    charge_type: '转账',
    currency: '人民币',
    check_no: '',
    to_payer: '',
    mark: '',
    ...otherFields,
  })

  // Before the firm has taken a case on, nothing can be applied for.
  seedReceivable('海川服饰诉博闻文化著作权许可使用合同纠纷案', '合同律师费', chen, [18000, 12])
  seedReceivable('恒昱新材料诉拓野科技承揽合同纠纷案', '合同律师费', chen, [26000, -6])

  const requester = { user: shen, org }
  const serviceFee = seedReceivable('海川服饰诉鲲远物流服务合同纠纷案', '分期律师费', shen, [15000, -20], [9000, -4], [12000, 25])
  const { parts: _parts, ...applicationFields } = serviceFee
  const [paidPart, reportedPart, openPart] = serviceFee.parts
  confirmReceipt(addReceiptApplication(requester, { ...createPayment('海川服饰有限公司', 15000, -18), ...applicationFields }, [paidPart!]))
  addReceiptApplication(requester, { ...createPayment('海川服饰有限公司', 9000, -1), ...applicationFields }, [reportedPart!])
  instalments.update(openPart!.instalment.id, { remark: '判决生效后支付' })

  const addArrival = (it: Payment): Arrival => arrivals.insert({ ...it, org_id: org.id, frid: 0 })
  const claimArrival = (it: Payment, { parts, ...applicationFields }: typeof serviceFee, user: User) => {
    const application = addReceiptApplication({ user, org }, { ...it, ...applicationFields }, parts)
    arrivals.update(addArrival(it).id, { frid: application.id })
    return application
  }
  const settledFee = seedReceivable('南溪食品诉远汀物流仓储合同纠纷案', '合同律师费', chen, [20000, -30], [8000, -12])
  confirmReceipt(claimArrival(createPayment('湖州南溪食品有限公司', 28000, -11), settledFee, chen))
  const waitingFee = seedReceivable('冯海波与萧涛民间借贷纠纷案', '首期律师费', chen, [6500, -2])
  claimArrival(createPayment('冯海波', 6500, -3, { charge_type: '现金' }), waitingFee, shen)
  addArrival(createPayment('宁波启衡科技有限公司', 32000, -5, { charge_type: '支票', check_no: '30801726', mark: '摘要：律师费' }))
  const arrivalWithSlip = addArrival(createPayment('海川服饰有限公司', 12000, -1, { to_payer: '海川服饰杭州分公司' }))
  storeFile(
    {
      file_type: 'firmfile',
      linktype: 7,
      linkid: arrivalWithSlip.id,
      user_id: people.钱芸!.id,
      org_id: org.id,
      file_name: '银行回单',
      ext: 'docx',
      save_path: `firmfile/${randomName()}.docx`,
      is_tem_file: 0,
    },
    createDocx('收款回单\n付款人：海川服饰有限公司\n金额：12,000.00 元\n'),
  )
  seedTeamMoney(firm)
}

/** The team keeps its own accounts; of its three members one sees them all. */
function seedTeamMoney({ team, people }: DemoFirm) {
  const addExpense = (user: User, linkid: number, title: string, amount: number, days: number) =>
    expenses.insert({
      org_id: team.id,
      linktype: 1,
      linkid,
      title,
      amount: yuanToFen(amount),
      hdate: dayFromToday(days),
      uid: user.id,
      payer: 3,
      rstatus: 1,
      mark: '',
      feid: 0,
    })
  for (const [at, [host, clientName, opponentName, fee]] of (
    [
      ['陈立', '杭州南溪餐饮管理有限公司', '绍兴云栈食品有限公司', 42000],
      ['周敏', '宁波海川置业有限公司', '上海拓野装饰工程有限公司', 56000],
      ['陆青', '苏州恒昱医疗器械有限公司', '南京星澜科技有限公司', 30000],
    ] as const
  ).entries()) {
    const user = people[host]!
    const createdCase = cases.insert({
      org_id: team.id,
      user_id: user.id,
      case_code: randomCode(),
      type: 2,
      anyou: '买卖合同纠纷',
      degree: 1,
      g_status: 1,
      case_name: `${clientName.slice(2, 6)}诉${opponentName.slice(2, 6)}买卖合同纠纷案`,
      process_text: '一审',
      pr_time: dayFromToday(-50 - at),
      c_amount: yuanToFen(fee * 9),
      w_fee: yuanToFen(fee),
      created_at: `${dayFromToday(-50 - at)} 09:00:00`,
      updated_at: now(),
    })
    const cid = createdCase.id
    parties.insert({ cid, name: clientName, type: 1, c_type: 111, dsr_type: 2 })
    parties.insert({ cid, name: opponentName, type: 2, c_type: 121, dsr_type: 2 })
    caseProcedures.insert({ cid, process_code: 'first', process_text: '一审', data: {}, created_at: createdCase.created_at })
    workers.insert({ type: 1, matter_id: cid, user_id: user.id, role_id: 6 })
    refreshSearch(1, cid)
    const half = yuanToFen(fee / 2)
    addReceivable({ linktype: 1, linkid: cid, title: '合同律师费', r_amount: half * 2, effective_amount: half }, user.id, [
      { amount: half, r_date: dayFromToday(-40), status: 2, date_r: dayFromToday(-38 + at) },
      { amount: half, r_date: dayFromToday(at * 10 - 8) },
    ])
    addExpense(user, cid, '差旅费', 860 + at * 120, -at - 1)
    addExpense(user, 0, '资料费', 88 + at, -at - 6)
  }
}
