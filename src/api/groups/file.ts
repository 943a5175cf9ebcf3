import { defineGroup, del, get, put } from '../table.ts'

/** Documents of a matter; the policy for uploads to the object storage. */
export const file = defineGroup({
  list: get('cfile'),
  save: put('cfile/:id'),
  deleted: del('cfile/:id', 'data id'),
  fileDown: get('cfile/:id/download'),
  getOssPolicy: get('getOssPolicy'),
  moveFilesToFolder: get('moveFilesToFolder'),
})
