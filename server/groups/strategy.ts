import { strategy } from '../../src/api/groups/strategy.ts'
import { answers, clients } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { strategyRecords } from '../matters/cases/strategies.ts'

const { list, look, create, update, remove } = strategyRecords

export default answers(strategy, {
  // Clients do not see what the lawyers think of a case.
  list: clients((call) => (matterOf(call, 1).rights.role === 'client' ? { data: [] } : list(call))),
  edit: (call) => ({ data: look(call) }),
  save: create,
  modify: update,
  deleted: remove,
})
