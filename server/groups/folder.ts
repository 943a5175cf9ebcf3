import { folder as group } from '../../src/api/groups/folder.ts'
import { answers, type Call, refuse, told } from '../call.ts'
import { type Folder, folders, LIBRARY, matterWords, mayUse, removeFolder, shelf, treeBelow } from '../files/library.ts'
import { now } from '../people/accounts.ts'

/** A matter's folders have rights of their own; in a library only deleting has one. */
function needFor(verb: 'add' | 'edit' | 'del', linktype: number, { rights }: Call) {
  if (linktype !== LIBRARY) rights.need(`${verb}${matterWords[linktype]}Folder`)
  else if (verb === 'del') rights.need('delFolder')
}

function nameOf({ data }: Call): string {
  const name = (data.name ?? '').trim()
  return name || refuse('文件名称为必填项')
}

function existing(call: Call): Folder {
  const folder = folders.get(call.id)
  if (!folder || !mayUse(folder, call)) refuse('文件夹不存在')
  return folder
}

export default answers(group, {
  folderList: (call) => treeBelow(Number(call.data.parent) || 0, folders.all(shelf(call))),
  folderSave(call) {
    const place = shelf(call)
    needFor('add', place.linktype, call)
    const parent = Number(call.data.parent) || 0
    if (parent && !folders.find({ ...place, id: parent })) refuse('文件夹不存在')
    return told('新建成功', folders.insert({ ...place, parent, name: nameOf(call), created_at: now() }))
  },
  folderEdit(call) {
    const folder = existing(call)
    needFor('edit', folder.linktype, call)
    folders.update(folder.id, { name: nameOf(call) })
    return told('修改成功')
  },
  folderDelete(call) {
    const folder = existing(call)
    needFor('del', folder.linktype, call)
    removeFolder(folder)
    return told('删除成功')
  },
})
