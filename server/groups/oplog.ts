import { oplog } from '../../src/api/groups/oplog.ts'
import { answers } from '../call.ts'
import { activityOf } from '../matters/activity.ts'

export default answers(oplog, { resLog: activityOf })
