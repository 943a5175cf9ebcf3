import { judge } from '../../src/api/groups/judge.ts'
import { answers } from '../call.ts'
import { undertakerRecords } from '../matters/court/undertakers.ts'

const { list, look, create, update, remove } = undertakerRecords

export default answers(judge, { list, edit: look, store: create, change: update, deleted: remove })
