import { trial } from '../../src/api/groups/trial.ts'
import { defineRoutes } from '../call.ts'
import { hearingEditForm, hearingForm, hearingRecords } from '../matters/court/hearings.ts'

const { list, create, update, remove } = hearingRecords

export default defineRoutes(trial, {
  list,
  create: hearingForm,
  edit: hearingEditForm,
  save: { create, update },
  deleted: remove,
})
