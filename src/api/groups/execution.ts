import { defineGroup, del, get, save } from '../table.ts'

/** Enforcement records of a case. */
export const execution = defineGroup({
  list: get('execution'),
  create: get('execution/create', ''),
  edit: get('execution/:id/edit'),
  save: save('execution'),
  deleted: del('execution/:id'),
})
