import { del, get, group, save } from '../table.ts'

/** Contracts of projects and clients. */
export const contract = group({
  list: get('contract'),
  create: get('contract/create'),
  edit: get('contract/:id/edit'),
  save: save('contract'),
  deleted: del('contract/:id'),
})
