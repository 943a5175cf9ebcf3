import { receivables } from '../../src/api/groups/receivables.ts'
import { defineRoutes } from '../call.ts'
import {
  changeInstalment,
  createInstalment,
  instalmentEditForm,
  instalmentForm,
  listInstalments,
  removeInstalment,
} from '../money/instalments.ts'
import {
  changeReceivable,
  createReceivable,
  listReceivables,
  receivableDetail,
  receivableEditForm,
  receivableForm,
  removeReceivable,
} from '../money/receivableForms.ts'

export default defineRoutes(receivables, {
  list: listReceivables,
  create: receivableForm,
  detail: receivableDetail,
  edit: receivableEditForm,
  save: { create: createReceivable, update: changeReceivable },
  deleted: removeReceivable,
  createReceiverecord: instalmentForm,
  editReceiverecord: instalmentEditForm,
  saveReceiverecord: { create: createInstalment, update: changeInstalment },
  deleteReceiverecord: removeInstalment,
  getReceiverecord: listInstalments,
})
