import { distribution } from '../../src/api/groups/distribution.ts'
import { defineRoutes } from '../call.ts'
import { changeShare, createShare, removeShare, sharedReceivables, shareEditForm, shareForm } from '../money/shares.ts'

export default defineRoutes(distribution, {
  list: sharedReceivables,
  create: shareForm,
  edit: shareEditForm,
  save: { create: createShare, update: changeShare },
  deleted: removeShare,
})
