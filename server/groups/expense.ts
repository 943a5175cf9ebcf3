import { expense } from '../../src/api/groups/expense.ts'
import { formHandlers } from '../approvals/forms.ts'
import { listOf } from '../approvals/lists.ts'
import { answers, clients } from '../call.ts'
import { changeExpense, expenseEditForm, expenseForm, listExpenses, removeExpense, storeExpense } from '../money/expenses.ts'
import { listFlow } from '../money/flow.ts'

const reimbursements = formHandlers(4)

export default answers(expense, {
  list: clients(listExpenses),
  createExpense: expenseForm,
  edit: expenseEditForm,
  save: { create: storeExpense, update: changeExpense },
  deleted: removeExpense,
  fundflow: listFlow,
  firmexpense: listOf(4),
  firmCreate: reimbursements.create,
  firmSave: reimbursements.save,
  firmEdit: reimbursements.edit,
  firmDelete: reimbursements.remove,
  firmLook: reimbursements.look,
})
