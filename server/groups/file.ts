import { file as group } from '../../src/api/groups/file.ts'
import { defineRoutes, forClients } from '../call.ts'
import { isOwnFile } from '../files/access.ts'
import { fileActions, filesIn, permitUpload } from '../files/library.ts'
import { matterOf } from '../matters/access/door.ts'

const { rename, remove, address, move } = fileActions('casefile')

export default defineRoutes(group, {
  list: forClients((call) => {
    const { type, matter, rights } = matterOf(call)
    const page = filesIn({ file_type: 'casefile', linktype: type, linkid: matter.id }, call)
    return { ...page, data: page.data.map((it) => ({ ...it, is_own: isOwnFile(type, rights, it, call.user) })) }
  }),
  save: forClients(rename),
  deleted: forClients(remove),
  fileDown: forClients(address),
  getOssPolicy: forClients(permitUpload),
  moveFilesToFolder: move,
})
