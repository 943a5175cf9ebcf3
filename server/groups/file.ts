import { file as group } from '../../src/api/groups/file.ts'
import { answers, type Call, told } from '../call.ts'
import { files, removeFile, type StoredFile } from '../files/files.ts'
import { fileActions, filesIn, matterWords, mayUse, permitUpload, shelf } from '../files/library.ts'

/** The own ones, and those of matters that the user may open. */
const mayTouch = (file: StoredFile, call: Call) => file.user_id === call.user.id || (file.file_type === 'casefile' && mayUse(file, call))

const { rename, remove, address, move } = fileActions('casefile', mayTouch)

export default answers(group, {
  list: (call) => filesIn('casefile', shelf(call), call),
  save: rename,
  deleted(call) {
    const file = files.get(call.id)
    // What was uploaded into a form a moment ago is its user's alone.
    if (file?.is_tem_file && file.user_id === call.user.id) {
      removeFile(file)
      return told('删除成功')
    }
    if (file && matterWords[file.linktype]) call.rights.need(`del${matterWords[file.linktype]}File`)
    return remove(call)
  },
  fileDown: address,
  getOssPolicy: permitUpload,
  moveFilesToFolder: move,
})
