import { execution } from '../../src/api/groups/execution.ts'
import { defineRoutes } from '../call.ts'
import { executionChoices, executionRecords } from '../matters/court/executions.ts'

const { list, look, create, update, remove } = executionRecords

export default defineRoutes(execution, {
  list,
  create: () => executionChoices,
  edit: (call) => ({ data: look(call), ...executionChoices }),
  save: { create, update },
  deleted: remove,
})
