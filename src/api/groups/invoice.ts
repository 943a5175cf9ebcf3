import { del, get, group, save } from '../table'

/** Invoices of projects and clients. */
export const invoice = group({
  list: get('invoice'),
  create: get('invoice/create'),
  edit: get('invoice/:id/edit'),
  save: save('invoice'),
  deleted: del('invoice/:id'),
})
