import { get, group } from '../table.ts'

/** The activity of a matter. */
export const oplog = group({
  resLog: get('logs/resLog'),
})
