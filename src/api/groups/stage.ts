import { defineGroup, del, get, post, save } from '../table.ts'

/** Stages of a matter. */
export const stage = defineGroup({
  list: get('stage'),
  save: save('stage'),
  deleted: del('stage/:id'),
  storeStagesBytpl: post('storeStagesBytpl'),
})
