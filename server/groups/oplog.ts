import { oplog } from '../../src/api/groups/oplog.ts'
import { defineRoutes, forClients } from '../call.ts'
import { activityOf } from '../matters/log/activity.ts'

export default defineRoutes(oplog, { resLog: forClients(activityOf) })
