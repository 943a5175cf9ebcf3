import { document as group } from '../../src/api/groups/document.ts'
import { answers } from '../call.ts'
import { fileActions, filesIn, isInLibrary, libraryOf, opened } from '../files/library.ts'

const { rename, remove, address, move } = fileActions('document', isInLibrary)

export default answers(group, {
  document(call) {
    const { linkid: org_id } = opened(libraryOf(call), call)
    return filesIn('document', { org_id, linktype: Number(call.data.linktype) || undefined }, call)
  },
  documentChange: rename,
  documentDelete(call) {
    call.rights.need('delDocument')
    return remove(call)
  },
  documentDown: address,
  moveDocumentsToFolder: move,
})
