import { group, post } from '../table.ts'

/** Demo records for the empty lists of a new user. */
export const guide = group({
  guideRecord: post('createDemoData'),
})
