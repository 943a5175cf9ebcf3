import { document as group } from '../../src/api/groups/document.ts'
import { wholeOrg } from '../accounts.ts'
import { answers, type Call } from '../call.ts'
import type { StoredFile } from '../files.ts'
import { fileActions, filesIn } from '../library.ts'

const mayTouch = ({ file_type, org_id }: StoredFile, { org }: Call) => file_type === 'document' && wholeOrg(org).includes(org_id)

const { rename, remove, address, move } = fileActions('document', mayTouch)

export default answers(group, {
  document: ({ data, org }) => filesIn('document', { org_id: org.pid || org.id, linktype: Number(data.linktype) || undefined }, data),
  documentChange: rename,
  documentDelete(call) {
    call.rights.need('delDocument')
    return remove(call)
  },
  documentDown: address,
  moveDocumentsToFolder: move,
})
