import { del, get, group, put } from '../table.ts'

/** Files of the knowledge base. */
export const document = group({
  document: get('document'),
  documentChange: put('document/:id'),
  documentDelete: del('document/:id', 'data id'),
  documentDown: get('document/:id/download'),
  moveDocumentsToFolder: get('moveDocumentsToFolder'),
})
