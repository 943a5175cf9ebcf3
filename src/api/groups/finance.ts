import { defineGroup, del, get, save, saveInPlace } from '../table.ts'

/** Receipt requests, invoice requests and bank arrivals to be claimed. */
export const finance = defineGroup({
  firmreciept: get('firmreciept'),
  create: get('firmreciept/create'),
  save: save('firmreciept'),
  edit: get('firmreciept/:id/edit'),
  deleted: del('firmreciept/:id'),
  billList: get('firmbill'),
  billLook: get('firmbill/:id'),
  billCreate: get('firmbill/create'),
  billSave: save('firmbill'),
  billEdit: get('firmbill/:id/edit'),
  billDeleted: del('firmbill/:id'),
  FinanceReceipt: get('FinanceReceipt'),
  FinanceReceiptDetail: get('FinanceReceipt/detail'),
  saveFinanceReceipt: saveInPlace('FinanceReceipt', 'id'),
  delFinanceReceipt: del('FinanceReceipt'),
  financeSummary: get('analytics/workbench/financeSummary'),
})
