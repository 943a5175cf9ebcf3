import { defineGroup, del, get, post, put } from '../table.ts'

/** Folders of matter documents and of the knowledge base. */
export const folder = defineGroup({
  folderList: get('folder'),
  folderSave: post('folder'),
  folderEdit: put('folder/:id'),
  folderDelete: del('folder/:id'),
})
