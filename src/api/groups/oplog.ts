import { defineGroup, get } from '../table.ts'

/** The activity of a matter. */
export const oplog = defineGroup({
  resLog: get('logs/resLog'),
})
