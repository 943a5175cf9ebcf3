import { defineGroup, del, get, save } from '../table.ts'

/** Payment requests. */
export const payment = defineGroup({
  list: get('firmpayment'),
  create: get('firmpayment/create', ''),
  save: save('firmpayment'),
  look: get('firmpayment/:id'),
  edit: get('firmpayment/:id/edit'),
  deleted: del('firmpayment/:id'),
})
