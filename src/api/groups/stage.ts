import { del, get, group, post, save } from '../table.ts'

/** Stages of a matter. */
export const stage = group({
  list: get('stage'),
  save: save('stage'),
  deleted: del('stage/:id'),
  storeStagesBytpl: post('storeStagesBytpl'),
})
