import { defineGroup, del, get, save } from '../table.ts'

/** Templates for the stages of a matter. */
export const stagetpl = defineGroup({
  list: get('stagetpl'),
  edit: get('stagetpl/:id/edit'),
  save: save('stagetpl'),
  deleted: del('stagetpl/:id'),
})
