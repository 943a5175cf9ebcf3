import { judge } from '../../src/api/groups/judge.ts'
import { defineRoutes } from '../call.ts'
import { undertakerRecords } from '../matters/court/undertakers.ts'

const { list, look, create, update, remove } = undertakerRecords

export default defineRoutes(judge, { list, edit: look, store: create, change: update, deleted: remove })
