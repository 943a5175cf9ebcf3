import { del, get, group, save } from '../table.ts'

/** Parties of a filing request. */
export const lawprivyc = group({
  edit: get('firmprivyc/:id/edit'),
  save: save('firmprivyc'),
  deleted: del('firmprivyc/:id'),
})
