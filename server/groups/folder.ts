import { folder as group } from '../../src/api/groups/folder.ts'
import { type Call, defineRoutes, forClients, withMessage } from '../call.ts'
import { buildFolderTree, checkParent, folderOf, folders, removeFolder, shelfOf } from '../files/library.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { now } from '../time.ts'

function nameOf({ data }: Call): string {
  const name = (data.name ?? '').trim()
  return name || refuse('文件名称为必填项')
}

export default defineRoutes(group, {
  folderList: forClients((call) => buildFolderTree(readInteger(call.data.parent), folders.all(shelfOf(call).place))),
  folderSave(call) {
    const { place, need } = shelfOf(call)
    need('add')
    const parent = readInteger(call.data.parent)
    checkParent(place, parent)
    return withMessage('新建成功', folders.insert({ ...place, parent, name: nameOf(call), created_at: now() }))
  },
  folderEdit(call) {
    const { folder, need } = folderOf(call)
    need('edit')
    folders.update(folder.id, { name: nameOf(call) })
    return withMessage('修改成功')
  },
  folderDelete(call) {
    const { folder, need } = folderOf(call)
    need('del')
    removeFolder(folder)
    return withMessage('删除成功')
  },
})
