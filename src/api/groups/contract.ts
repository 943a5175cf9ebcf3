import { defineGroup, del, get, save } from '../table.ts'

/** Contracts of projects and clients. */
export const contract = defineGroup({
  list: get('contract'),
  create: get('contract/create'),
  edit: get('contract/:id/edit'),
  save: save('contract'),
  deleted: del('contract/:id'),
})
