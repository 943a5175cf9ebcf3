import { defineGroup, del, get, save } from '../table.ts'

/** Parties of a filing request. */
export const lawprivyc = defineGroup({
  edit: get('firmprivyc/:id/edit'),
  save: save('firmprivyc'),
  deleted: del('firmprivyc/:id'),
})
