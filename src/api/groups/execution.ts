import { del, get, group, save } from '../table.ts'

/** Enforcement records of a case. */
export const execution = group({
  list: get('execution'),
  create: get('execution/create', ''),
  edit: get('execution/:id/edit'),
  save: save('execution'),
  deleted: del('execution/:id'),
})
