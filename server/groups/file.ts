import { file as group } from '../../src/api/groups/file.ts'
import { answers, type Call, told } from '../call.ts'
import { files, removeFile, type StoredFile, uploadPolicy } from '../files.ts'
import { fileActions, filesIn, shelf } from '../library.ts'
import { type MatterType, mayOpenById } from '../matters.ts'

const kinds: Record<number, string> = { 1: 'Case', 2: 'Project', 3: 'Client' }

/** The own ones, and those of matters that the user may open. */
const mayTouch = ({ user_id, linktype, linkid }: StoredFile, { user, org, rights }: Call) =>
  user_id === user.id || mayOpenById(linktype as MatterType, linkid, user, org, rights)

const { rename, remove, address, move } = fileActions('casefile', mayTouch)

export default answers(group, {
  list: (call) => filesIn('casefile', shelf(call), call.data),
  save: rename,
  deleted(call) {
    const file = files.get(call.id)
    // What was uploaded into a form a moment ago is its user's alone.
    if (file?.is_tem_file && file.user_id === call.user.id) {
      removeFile(file)
      return told('删除成功')
    }
    if (file && kinds[file.linktype]) call.rights.need(`del${kinds[file.linktype]}File`)
    return remove(call)
  },
  fileDown: address,
  getOssPolicy: ({ data, user, org }) => uploadPolicy(user, org, data),
  moveFilesToFolder: move,
})
