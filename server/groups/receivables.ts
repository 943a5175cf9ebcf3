import { receivables } from '../../src/api/groups/receivables.ts'
import { defineRoutes } from '../call.ts'
import {
  addInstalment,
  changeInstalment,
  instalmentEditForm,
  instalmentForm,
  listInstalments,
  removeInstalment,
} from '../money/instalments.ts'
import {
  changeReceivable,
  listReceivables,
  receivableDetail,
  receivableEditForm,
  receivableForm,
  removeReceivable,
  storeReceivable,
} from '../money/receivableForms.ts'

export default defineRoutes(receivables, {
  list: listReceivables,
  create: receivableForm,
  detail: receivableDetail,
  edit: receivableEditForm,
  save: { create: storeReceivable, update: changeReceivable },
  deleted: removeReceivable,
  createReceiverecord: instalmentForm,
  editReceiverecord: instalmentEditForm,
  saveReceiverecord: { create: addInstalment, update: changeInstalment },
  deleteReceiverecord: removeInstalment,
  getReceiverecord: listInstalments,
})
