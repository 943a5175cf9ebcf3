import { expense } from '../../src/api/groups/expense.ts'
import { answers, clients } from '../call.ts'
import { matterExpenses, removeExpense } from '../money/expenses.ts'

export default answers(expense, { list: clients(matterExpenses), deleted: removeExpense })
