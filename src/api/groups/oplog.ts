import { get, group } from '../table'

/** The activity of a matter. */
export const oplog = group({
  resLog: get('logs/resLog'),
})
