import { caseProcedures, parties } from '../../matters/caseParts.ts'
import { refreshSearch } from '../../matters/forms/matterForms.ts'
import { type Case, type Client, cases, type MatterType, type Project, projects, workers } from '../../matters/matters.ts'
import { saveCharges } from '../../money/charges.ts'
import { type Expense, expenses } from '../../money/expenses.ts'
import { invoices } from '../../money/invoices.ts'
import { addReceivable, shares } from '../../money/receivables.ts'
import type { User } from '../../people/accounts.ts'
import { randomCode } from '../../storage/secrets.ts'
import type { DemoFirm } from '../people.ts'
import { createProcedureData } from '../schedule/hearings.ts'
import { dayFromToday, yuanToFen } from '../units.ts'
import { seedInvoiceRequest, seedRequest } from './requests.ts'

type MatterReference = [type: MatterType, matter: { id: number }]

const reimbursementCodes = { 无需报销: 0, 待报销: 1, 已报销: 2 } as const
const payerCodes = { 本人: 1, 客户: 2, 单位: 3 } as const

/** Expenses, income, its distribution and open receivables of the most complete matters. */
export function seedMoney(
  { firm, people }: DemoFirm,
  {
    freightCase,
    labourCase,
    counselProject,
    furnitureClient,
  }: { freightCase: Case; labourCase: Case; counselProject: Project; furnitureClient: Client },
) {
  const chen = people.陈立!
  const zhou = people.周敏!
  const lu = people.陆青!
  const findCase = (case_name: string) => cases.find({ case_name })!
  const complianceProject = projects.find({ pr_name: '禾岸家居供应链合同合规专项' })!

  /** A receivable in monthly instalments, of which the first `paidCount` are paid. */
  const seedReceivable = (
    [linktype, { id: linkid }]: MatterReference,
    title: string,
    amounts: number[],
    paidCount = 0,
    { payer = furnitureClient.name, ...otherFields }: { payer?: string; remark?: string } = {},
  ) => {
    const r_amount = yuanToFen(amounts.reduce((sum, amount) => sum + amount, 0))
    const plan = amounts.map((amount, at) => {
      const r_date = dayFromToday(30 * (at - paidCount) + 10)
      const isPaid = at < paidCount
      const paymentFields = isPaid && {
        status: 2 as const,
        date_r: r_date,
        kp_date: r_date,
        kp_amount: yuanToFen(amount),
        fbid: seedInvoiceRequest(firm, payer, amount, 2, chen.id, { created_at: `${r_date} 10:20:00` }).id,
      }
      return { amount: yuanToFen(amount), r_date, ...paymentFields }
    })
    return addReceivable({ linktype, linkid, title, r_amount, effective_amount: Math.round(r_amount * 0.8), ...otherFields }, chen.id, plan)
  }
  const addShare = ({ id: receivable_id }: { id: number }, type: string, user: User, amount: number, remark = '') =>
    shares.insert({ receivable_id, type, uid: user.id, amount: yuanToFen(amount), distribute_date: dayFromToday(-4), remark })
  const addExpense = (
    [linktype, { id: linkid }]: MatterReference,
    title: string,
    amount: number,
    payer: keyof typeof payerCodes,
    rstatus: keyof typeof reimbursementCodes,
    otherFields: Partial<Expense> = {},
  ) =>
    expenses.insert({
      org_id: firm.id,
      linktype,
      linkid,
      title,
      amount: yuanToFen(amount),
      hdate: dayFromToday(-3),
      uid: chen.id,
      mark: '',
      feid: 0,
      payer: payerCodes[payer],
      rstatus: reimbursementCodes[rstatus],
      ...otherFields,
    })
  const requestReimbursement = (title: string, amount: number, status: 1 | 2, hdate: string) =>
    seedRequest(firm, { kind: 4, title, status, add_uid: chen.id, amount: yuanToFen(amount), form: { hdate } }).id

  const contractFee = seedReceivable([1, freightCase], '合同律师费', [34000, 34000], 1, { remark: '第二期于一审判决后七日内支付' })
  addShare(contractFee, '案源', chen, 16320)
  addShare(contractFee, '办案', zhou, 20000, '庭审和质证由周敏负责')
  seedReceivable([1, freightCase], '风险收费', [72000])
  addExpense([1, freightCase], '差旅费', 1860.5, '单位', '待报销')
  addExpense([1, freightCase], '案件受理费', 16378, '客户', '无需报销', { hdate: dayFromToday(-48) })
  addExpense([1, freightCase], '货损鉴定费', 12000, '客户', '待报销', { hdate: dayFromToday(-20), uid: zhou.id })
  addExpense([1, freightCase], '打印装订费', 86.4, '本人', '无需报销', { hdate: dayFromToday(-12), uid: zhou.id })
  addExpense([1, freightCase], '调档交通费', 213, '单位', '待报销', {
    hdate: dayFromToday(-10),
    uid: zhou.id,
    feid: requestReimbursement('调档交通费', 213, 1, dayFromToday(-10)),
  })
  addExpense([1, freightCase], '公证保全费', 1500, '单位', '已报销', {
    hdate: dayFromToday(-35),
    feid: requestReimbursement('公证保全费', 1500, 2, dayFromToday(-35)),
  })
  seedReceivable([1, labourCase], '合同律师费', [12000], 1, { payer: '林晓峰' })

  // An outlay of each state of filing: never filed, under review, passed.
  for (const name of [
    '海川服饰诉博闻文化著作权许可使用合同纠纷案',
    '恒昱新材料诉拓野科技承揽合同纠纷案',
    '启衡医疗器械诉星澜科技买卖合同纠纷案',
  ])
    addExpense([1, findCase(name)], '查档费', 120, '单位', '待报销')

  const firstInstance = findCase('启衡医疗器械诉星澜科技买卖合同纠纷案')
  const secondInstance = addAppeal(firstInstance, chen)
  addShare(seedReceivable([1, firstInstance], '一审律师费', [36000], 1, { payer: '嘉兴启衡医疗器械有限公司' }), '办案', chen, 28800)
  addShare(seedReceivable([1, secondInstance], '二审律师费', [24000]), '办案', zhou, 9600)

  seedReceivable([2, counselProject], '顾问费', [60000, 60000], 1, { payer: '海川服饰有限公司' })
  const complianceFee = seedReceivable([2, complianceProject], '专项服务费', [60000, 60000, 60000], 2)
  addShare(complianceFee, '主办', lu, 72000)
  addShare(complianceFee, '协办', chen, 36000)
  addExpense([2, complianceProject], '尽调差旅费', 3264.8, '单位', '待报销', { uid: lu.id })
  seedReceivable([3, furnitureClient], '年度顾问费', [50000, 50000], 1)
  addExpense([3, furnitureClient], '客户答谢会场地费', 4800, '单位', '待报销', { uid: lu.id })

  const addInvoice = (linktype: 2 | 3, linkid: number, type: 1 | 2, date: string, money: number, apply_uid_text: string) =>
    invoices.insert({
      linktype,
      linkid,
      type,
      date,
      apply_uid_text,
      mark: '',
      code: randomCode(),
      pr_id: complianceProject.id,
      title: furnitureClient.name,
      money: yuanToFen(money),
    })
  addInvoice(2, complianceProject.id, 1, dayFromToday(-50), 60000, '陆青')
  addInvoice(2, complianceProject.id, 1, dayFromToday(-20), 60000, '陆青')
  addInvoice(3, furnitureClient.id, 2, dayFromToday(-20), 50000, '陈立')
}

/** The second instance is a case of its own, whose name begins like that of the first. */
function addAppeal(firstInstance: Case, host: User): Case {
  const { id, custom: _custom, ...sharedFields } = firstInstance
  const judgementDay = dayFromToday(-24)
  const appealDay = dayFromToday(-12)
  const firstProcedure = caseProcedures.find({ cid: id })!
  caseProcedures.update(firstProcedure.id, { data: { ...firstProcedure.data, trail: 2, cj_time: judgementDay } })
  const data = createProcedureData('浙0106', firstInstance.type, 'second', appealDay, 1946)
  const secondInstance = cases.insert({
    ...sharedFields,
    case_code: randomCode(),
    case_name: `${firstInstance.case_name}二审`,
    process_text: '二审',
    anhao: data.anhao,
    w_fee: yuanToFen(24000),
    pr_time: appealDay,
    created_at: `${appealDay} 10:00:00`,
  })
  saveCharges(1, secondInstance.id, JSON.stringify([{ charge_type: 1, pay_type: 1, contract_amount: 24000 }]))
  for (const { id: _id, ...party } of parties.all({ cid: id })) parties.insert({ ...party, cid: secondInstance.id })
  caseProcedures.insert({
    cid: secondInstance.id,
    process_code: 'second',
    process_text: '二审',
    data,
    created_at: secondInstance.created_at,
  })
  workers.insert({ type: 1, matter_id: secondInstance.id, user_id: host.id, role_id: 6 })
  refreshSearch(1, secondInstance.id)
  return secondInstance
}
