import { del, get, group, save } from '../table.ts'

/** Property preservation in a case. */
export const property = group({
  list: get('property'),
  create: get('property/create'),
  edit: get('property/:id/edit'),
  save: save('property'),
  deleted: del('property/:id'),
})
