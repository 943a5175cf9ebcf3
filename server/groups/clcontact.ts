import { clcontact } from '../../src/api/groups/clcontact.ts'
import { matterKinds } from '../../src/domain/matters/matters.ts'
import { answers, type Call, told } from '../call.ts'
import { matterOf, type Opened } from '../matters/access/door.ts'
import { contactFields, contactOf, contacts, contactsOf, shownContact } from '../matters/handling/contacts.ts'
import { logged } from '../matters/log/log.ts'
import { record, whole } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { pageOf } from '../storage/paging.ts'

const need = ({ type, rights }: Opened, verb: 'add' | 'edit' | 'del') => rights.need(`${verb}${matterKinds[type].right}Contactor`)
const look = (call: Call) => shownContact(contactOf(call).record)

export default answers(clcontact, {
  list(call) {
    const { matter } = matterOf(call, 3, record(call.data.sdata).cl_id ?? '')
    return pageOf(contactsOf(3, matter.id), call.data, 1000)
  },
  detail: look,
  edit: look,
  save: {
    create(call) {
      const { pr_id, cl_id } = call.data
      const linktype = whole(pr_id) ? 2 : whole(cl_id) ? 3 : refuse('请选择项目或客户')
      const opened = matterOf(call, linktype, linktype === 2 ? pr_id : cl_id)
      need(opened, 'add')
      const { id, name } = contacts.insert({ ...contactFields(call.data, opened.home), linktype, linkid: opened.matter.id })
      logged(call, opened, '添加了联系人', name)
      return told('保存成功', { id })
    },
    update(call) {
      const opened = contactOf(call)
      need(opened, 'edit')
      contacts.update(opened.record.id, contactFields(call.data, opened.home, opened.record))
      logged(call, opened, '修改了联系人', contacts.get(opened.record.id)!.name)
      return told('保存成功')
    },
  },
  deleted(call) {
    const opened = contactOf(call)
    need(opened, 'del')
    contacts.remove({ id: opened.record.id })
    logged(call, opened, '删除了联系人', opened.record.name)
    return told('删除成功')
  },
})
