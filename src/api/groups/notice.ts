import { defineGroup, del, get, save } from '../table.ts'

/** Announcements of an organisation. */
export const notice = defineGroup({
  list: get('notice'),
  save: save('notice'),
  look: get('notice/:id'),
  deleted: del('notice/:id'),
})
