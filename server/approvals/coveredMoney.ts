import type { Call } from '../call.ts'
import { needOwnMoney } from '../money/access.ts'
import { activeApplicationOf, expenseOf, expenses } from '../money/expenses.ts'
import { instalmentOf } from '../money/instalments.ts'
import { instalments, receivables } from '../money/receivables.ts'
import { needRelatedContract } from '../money/scope.ts'
import { readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { run } from '../storage/db.ts'
import { registerEffects } from './engine.ts'
import { filings } from './filings.ts'
import { onRequestRemoval, type Request, requests } from './requests.ts'

/** The expense that a reimbursement pays back. It has one application at a time. */
function coverExpense(call: Call, request: Request) {
  const { data, user, org, rights } = call
  const ownExpense = expenses.find({ id: readInteger(data.expense_id), uid: user.id })
  if (!ownExpense && !rights.may('viewAllFundflow')) refuse('费用不存在或无权限查看')
  const expense = ownExpense ?? expenseOf(call, 'view', data.expense_id)
  needOwnMoney(org, expense)
  if (activeApplicationOf(expense)) refuse('该款项已有申请')
  // Locks the former, refused or withdrawn application: submitted again, it would claim the same money twice.
  if (expense.feid) requests.update(expense.feid, { is_lock: 1 })
  expenses.update(expense.id, { feid: request.id })
}

/** The instalments that an invoice is about. Each has one application at a time. */
function coverInstalments(call: Call, request: Request) {
  const coveredInstalments = readIds(call.data.receiverecord_id).map((id) => instalmentOf(call, 'view', id))
  for (const { receivable } of coveredInstalments) needOwnMoney(call.org, receivable)
  if (coveredInstalments.some(({ instalment }) => instalment.fbid)) refuse('该款项已有申请')
  const total = coveredInstalments.reduce((sum, { instalment }) => sum + (instalment.kp_amount ?? 0), 0)
  if (request.filing_id && total !== request.amount) refuse('发票金额不等于案件中关联的发票金额总额，请确认')
  for (const { instalment } of coveredInstalments) instalments.update(instalment.id, { fbid: request.id })
}

/** Ties a new request to the money that its form names. */
export function coverMoney(call: Call, request: Request) {
  if (request.kind === 3) coverInstalments(call, request)
  if (request.kind === 4 && call.data.expense_id) coverExpense(call, request)
  checkContract(request)
}

/** An expense, or a single instalment, takes over the corrected amount of its request: otherwise their totals would never agree again. */
export function updateCoveredAmount({ id, kind, amount }: Request) {
  if (kind === 4) run('UPDATE expenses SET amount = ? WHERE feid = ?', [amount, id])
  const [instalment, ...otherInstalments] = kind === 3 ? instalments.all({ fbid: id }) : []
  if (instalment && !otherInstalments.length) instalments.update(instalment.id, { kp_amount: amount })
}

/** Refuses a request whose money is unrelated to the matter of its filing. */
export function checkContract({ id, kind, filing_id }: Request) {
  const filing = filings.get(filing_id)
  if (kind === 3)
    for (const { receivable_id } of instalments.all({ fbid: id })) needRelatedContract(receivables.get(receivable_id)!, filing)
  if (kind === 4) for (const expense of expenses.all({ feid: id })) needRelatedContract(expense, filing)
}

/** Takes back the day that a passed invoice has set: the next invoice has another one. */
const clearInvoiceDay = ({ id, form }: Request) =>
  run("UPDATE instalments SET kp_date = '' WHERE fbid = ? AND kp_date = ?", [id, form.dated ?? null])

onRequestRemoval((request) => {
  const { id, kind } = request
  if (kind === 3) {
    clearInvoiceDay(request)
    run('UPDATE instalments SET fbid = 0 WHERE fbid = ?', [id])
  }
  if (kind === 4) run('UPDATE expenses SET feid = 0 WHERE feid = ?', [id])
})

/** Invoices are dated on the day on which they pass, unless another day was entered. */
registerEffects(3, {
  onPass({ id, form, updated_at }) {
    const dated = updated_at.slice(0, 10)
    requests.update(id, { form: { ...form, dated } })
    run(`UPDATE instalments SET kp_date = ? WHERE fbid = ? AND coalesce(kp_date, '') = ''`, [dated, id])
  },
  onStatusChange(request) {
    if (request.status !== 2) clearInvoiceDay(request)
  },
})

/** Prevents a second reimbursement. `rstatus` is set by hand after the payment, not when the request passes. */
registerEffects(4, {
  onSubmit({ id, is_lock }) {
    if (is_lock) refuse('该款项已删除或重新申请')
    if (expenses.find({ feid: id, rstatus: 2 })) refuse('该款项已报销')
  },
})
