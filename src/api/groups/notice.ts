import { del, get, group, save } from '../table.ts'

/** Announcements of an organisation. */
export const notice = group({
  list: get('notice'),
  save: save('notice'),
  look: get('notice/:id'),
  deleted: del('notice/:id'),
})
