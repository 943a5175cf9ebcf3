import { clcontact } from '../../src/api/groups/clcontact.ts'
import { matterKinds } from '../../src/domain/matters/matters.ts'
import { type Call, defineRoutes, withMessage } from '../call.ts'
import { matterOf, type OpenedMatter } from '../matters/access/door.ts'
import { contactOf, contacts, contactsOf, readContactFields, toContactInfo, updateClients } from '../matters/handling/contacts.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { readInteger, readRecord } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { pageOfList } from '../storage/paging.ts'

const needContactRight = ({ type, rights }: OpenedMatter, verb: 'add' | 'edit' | 'del') =>
  rights.need(`${verb}${matterKinds[type].rightNoun}Contactor`)
const look = (call: Call) => toContactInfo(contactOf(call).record)

export default defineRoutes(clcontact, {
  list(call) {
    const { matter } = matterOf(call, 3, readRecord(call.data.sdata).cl_id ?? '')
    return pageOfList(contactsOf(3, matter.id), call.data, 1000)
  },
  detail: look,
  edit: look,
  save: {
    create(call) {
      const { pr_id, cl_id } = call.data
      const linktype = readInteger(pr_id) ? 2 : readInteger(cl_id) ? 3 : refuse('请选择项目或客户')
      const opened = matterOf(call, linktype, linktype === 2 ? pr_id : cl_id)
      needContactRight(opened, 'add')
      const { id, name, client_uid } = contacts.insert({ ...readContactFields(call.data, opened), linktype, linkid: opened.matter.id })
      updateClients(opened.home, [client_uid])
      logMatterActivity(call, opened, '添加了联系人', name)
      return withMessage('保存成功', { id })
    },
    update(call) {
      const opened = contactOf(call)
      needContactRight(opened, 'edit')
      contacts.update(opened.record.id, readContactFields(call.data, opened))
      const { name, client_uid } = contacts.get(opened.record.id)!
      updateClients(opened.home, [client_uid, opened.record.client_uid])
      logMatterActivity(call, opened, '修改了联系人', name)
      return withMessage('保存成功')
    },
  },
  deleted(call) {
    const opened = contactOf(call)
    needContactRight(opened, 'del')
    contacts.remove({ id: opened.record.id })
    updateClients(opened.home, [opened.record.client_uid])
    logMatterActivity(call, opened, '删除了联系人', opened.record.name)
    return withMessage('删除成功')
  },
})
