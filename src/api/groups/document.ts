import { defineGroup, del, get, put } from '../table.ts'

/** Files of the knowledge base. */
export const document = defineGroup({
  document: get('document'),
  documentChange: put('document/:id'),
  documentDelete: del('document/:id', 'data id'),
  documentDown: get('document/:id/download'),
  moveDocumentsToFolder: get('moveDocumentsToFolder'),
})
