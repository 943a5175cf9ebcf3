import { oplog } from '../../src/api/groups/oplog.ts'
import { answers, clients } from '../call.ts'
import { activityOf } from '../matters/log/activity.ts'

export default answers(oplog, { resLog: clients(activityOf) })
