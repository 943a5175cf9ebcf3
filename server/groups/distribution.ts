import { distribution } from '../../src/api/groups/distribution.ts'
import { defineRoutes } from '../call.ts'
import { addShare, changeShare, removeShare, sharedReceivables, shareEditForm, shareForm } from '../money/shares.ts'

export default defineRoutes(distribution, {
  list: sharedReceivables,
  create: shareForm,
  edit: shareEditForm,
  save: { create: addShare, update: changeShare },
  deleted: removeShare,
})
