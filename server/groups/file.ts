import { file as group } from '../../src/api/groups/file.ts'
import { answers, clients } from '../call.ts'
import { fileActions, filesIn, permitUpload } from '../files/library.ts'
import { matterOf } from '../matters/access/door.ts'

const { rename, remove, address, move } = fileActions('casefile')

export default answers(group, {
  list: clients((call) => {
    const { type, matter, rights } = matterOf(call)
    const page = filesIn({ file_type: 'casefile', linktype: type, linkid: matter.id }, call)
    return { ...page, data: page.data.map((it) => ({ ...it, is_own: rights.wrote(it, call.user) })) }
  }),
  save: rename,
  deleted: remove,
  fileDown: clients(address),
  getOssPolicy: permitUpload,
  moveFilesToFolder: move,
})
