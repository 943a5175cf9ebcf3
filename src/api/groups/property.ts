import { defineGroup, del, get, save } from '../table.ts'

/** Property preservation in a case. */
export const property = defineGroup({
  list: get('property'),
  create: get('property/create'),
  edit: get('property/:id/edit'),
  save: save('property'),
  deleted: del('property/:id'),
})
