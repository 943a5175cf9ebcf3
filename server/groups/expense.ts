import { expense } from '../../src/api/groups/expense.ts'
import { answers, clients } from '../call.ts'
import { changeExpense, expenseEditForm, expenseForm, listExpenses, removeExpense, storeExpense } from '../money/expenses.ts'
import { listFlow } from '../money/flow.ts'

export default answers(expense, {
  list: clients(listExpenses),
  createExpense: expenseForm,
  edit: expenseEditForm,
  save: { create: storeExpense, update: changeExpense },
  deleted: removeExpense,
  fundflow: listFlow,
})
