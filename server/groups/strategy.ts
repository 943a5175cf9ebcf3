import { strategy } from '../../src/api/groups/strategy.ts'
import { answers, clients } from '../call.ts'
import { strategyRecords } from '../matters/cases/strategies.ts'

const { list, look, create, update, remove } = strategyRecords

export default answers(strategy, {
  // What the lawyers think of a case is theirs.
  list: clients((call) => (call.rights.role === 'client' ? { data: [] } : list(call))),
  edit: (call) => ({ data: look(call) }),
  save: create,
  modify: update,
  deleted: remove,
})
