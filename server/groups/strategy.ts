import { strategy } from '../../src/api/groups/strategy.ts'
import { defineRoutes, forClients } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { strategyRecords } from '../matters/cases/strategies.ts'

const { list, look, create, update, remove } = strategyRecords

export default defineRoutes(strategy, {
  // Clients do not see what the lawyers think of a case.
  list: forClients((call) => (matterOf(call, 1).rights.role === 'client' ? { data: [] } : list(call))),
  edit: (call) => ({ data: look(call) }),
  save: create,
  modify: update,
  deleted: remove,
})
