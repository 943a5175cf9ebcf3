import { defineGroup, post } from '../table.ts'

/** Demo records for the empty lists of a new user. */
export const guide = defineGroup({
  guideRecord: post('createDemoData'),
})
