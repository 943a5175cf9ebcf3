import { defineGroup, del, get, save } from '../table.ts'

/** Parties of a case. */
export const privyc = defineGroup({
  list: get('privyc'),
  detail: get('privyc/:id'),
  edit: get('privyc/:id/edit'),
  save: save('privyc'),
  deleted: del('privyc/:id'),
})
