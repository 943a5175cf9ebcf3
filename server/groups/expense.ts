import { expense } from '../../src/api/groups/expense.ts'
import { formHandlers } from '../approvals/forms.ts'
import { listMoneyRequests } from '../approvals/lists.ts'
import { defineRoutes, forClients } from '../call.ts'
import { changeExpense, createExpense, expenseEditForm, expenseForm, listExpenses, removeExpense } from '../money/expenses.ts'
import { listFlow } from '../money/flow.ts'

const reimbursements = formHandlers(4)

export default defineRoutes(expense, {
  list: forClients(listExpenses),
  createExpense: expenseForm,
  edit: expenseEditForm,
  save: { create: createExpense, update: changeExpense },
  deleted: removeExpense,
  fundflow: listFlow,
  firmexpense: listMoneyRequests(4),
  firmCreate: reimbursements.create,
  firmSave: reimbursements.save,
  firmEdit: reimbursements.edit,
  firmDelete: reimbursements.remove,
  firmLook: reimbursements.look,
})
