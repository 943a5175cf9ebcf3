import { property } from '../../src/api/groups/property.ts'
import { defineRoutes } from '../call.ts'
import { preservationChoices, preservationRecords, preservationsInSpace } from '../matters/court/preservations.ts'

const { list, look, create, update, remove } = preservationRecords

export default defineRoutes(property, {
  list: (call) => (call.data.cid ? list(call) : preservationsInSpace(call)),
  create: preservationChoices,
  edit: (call) => ({ data: look(call), ...preservationChoices() }),
  save: { create, update },
  deleted: remove,
})
