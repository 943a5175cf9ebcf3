import { distribution } from '../../src/api/groups/distribution.ts'
import { answers } from '../call.ts'
import { addShare, changeShare, removeShare, sharedReceivables, shareEditForm, shareForm } from '../money/shares.ts'

export default answers(distribution, {
  list: sharedReceivables,
  create: shareForm,
  edit: shareEditForm,
  save: { create: addShare, update: changeShare },
  deleted: removeShare,
})
