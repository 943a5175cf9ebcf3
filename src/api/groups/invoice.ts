import { defineGroup, del, get, save } from '../table.ts'

/** Invoices of projects and clients. */
export const invoice = defineGroup({
  list: get('invoice'),
  create: get('invoice/create'),
  edit: get('invoice/:id/edit'),
  save: save('invoice'),
  deleted: del('invoice/:id'),
})
