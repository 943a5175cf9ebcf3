import { strategy } from '../../src/api/groups/strategy.ts'
import { answers } from '../call.ts'
import { strategyRecords } from '../matters/cases/strategies.ts'

const { list, look, create, update, remove } = strategyRecords

export default answers(strategy, { list, edit: (call) => ({ data: look(call) }), save: create, modify: update, deleted: remove })
