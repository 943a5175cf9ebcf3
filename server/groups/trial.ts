import { trial } from '../../src/api/groups/trial.ts'
import { answers } from '../call.ts'
import { hearingChoices, hearingRecords } from '../matters/court/hearings.ts'

const { list, look, create, update, remove } = hearingRecords

export default answers(trial, {
  list,
  create: ({ org }) => hearingChoices(org),
  edit: (call) => ({ data: look(call), ...hearingChoices(call.org) }),
  save: { create, update },
  deleted: remove,
})
