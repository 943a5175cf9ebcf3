import { defineGroup, del, get, save } from '../table.ts'

/** Receivables with their plan entries and received records. */
export const receivables = defineGroup({
  list: get('receivables'),
  create: get('receivables/create', ''),
  detail: get('receivables/detail', 'id'),
  edit: get('receivables/:id/edit'),
  save: save('receivables'),
  deleted: del('receivables/:id', 'id data'),
  createReceiverecord: get('receiverecord/create', ''),
  saveReceiverecord: save('receiverecord'),
  editReceiverecord: get('receiverecord/:id/edit'),
  deleteReceiverecord: del('receiverecord/:id', 'id data'),
  deleteExpense: del('expense/:id'),
  getReceiverecord: get('receiverecord'),
})
