import { defineGroup, del, get, post, put, save } from '../table.ts'

/** Schedule items and their sub-tasks. */
export const record = defineGroup({
  list: get('record'),
  create: get('record/create', ''),
  getDetail: get('record/:id', 'id data'),
  edit: get('record/:id/edit'),
  save: save('record'),
  del: del('record/:id', 'id data'),
  stageList: get('stage'),
  clientRecords: get('getRecordsByClient/:id', 'id data'),
  addRecordsub: post('recordsub'),
  editRecordsub: put('recordsub'),
  deleteRecordsub: del('recordsub'),
})
