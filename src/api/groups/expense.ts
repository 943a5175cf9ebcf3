import { defineGroup, del, get, save } from '../table.ts'

/** Expenses, the fund flow and reimbursement requests. */
export const expense = defineGroup({
  list: get('expense'),
  save: save('expense'),
  edit: get('expense/:id/edit'),
  deleted: del('expense/:id'),
  createExpense: get('expense/create', ''),
  fundflow: get('fundflow'),
  firmexpense: get('firmexpense'),
  firmCreate: get('firmexpense/create'),
  firmSave: save('firmexpense'),
  firmEdit: get('firmexpense/:id/edit'),
  firmDelete: del('firmexpense/:id'),
  firmLook: get('firmexpense/:id'),
})
