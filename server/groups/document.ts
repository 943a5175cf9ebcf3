import { document as group } from '../../src/api/groups/document.ts'
import { defineRoutes } from '../call.ts'
import { fileActions, filesIn, LIBRARY_LINKTYPE, shelfOf } from '../files/library.ts'
import { readInteger } from '../readers.ts'

const { rename, remove, address, move } = fileActions('document')

export default defineRoutes(group, {
  document(call) {
    const { place } = shelfOf(call, LIBRARY_LINKTYPE)
    return filesIn({ file_type: 'document', org_id: place.linkid, linktype: readInteger(call.data.linktype) || undefined }, call)
  },
  documentChange: rename,
  documentDelete: remove,
  documentDown: address,
  moveDocumentsToFolder: move,
})
