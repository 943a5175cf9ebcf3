import { del, get, group, save } from '../table.ts'

/** Templates for the stages of a matter. */
export const stagetpl = group({
  list: get('stagetpl'),
  edit: get('stagetpl/:id/edit'),
  save: save('stagetpl'),
  deleted: del('stagetpl/:id'),
})
