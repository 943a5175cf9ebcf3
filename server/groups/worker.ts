import { worker } from '../../src/api/groups/worker.ts'
import { defineRoutes, forClients, withMessage } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { workerRoles } from '../matters/forms/caseKinds.ts'
import { saveStaff } from '../matters/forms/matterForms.ts'
import { accountChoices } from '../matters/handling/contacts.ts'
import { staffChoices } from '../matters/handling/staff.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { workers } from '../matters/matters.ts'
import { colleaguesOf } from '../organisation/colleagues.ts'
import { type User, users } from '../people/accounts.ts'
import { isOn } from '../readers.ts'
import { refuse } from '../refusal.ts'

const toPerson = ({ id, real_name, img_path }: User) => ({ uid: id, real_name, img_path })
const rights = { 1: 'setCaseWorker', 2: 'setProjectWorker', 3: 'setClientWorker' }

export default defineRoutes(worker, {
  /** The roles of a kind, and on one matter who has them. */
  list: forClients((call) => {
    const roles = workerRoles[Number(call.data.link_type)] ?? refuse('类型有误')
    if (!call.data.link_id) return roles
    const { type, matter } = matterOf(call)
    const staff = workers.all({ type, matter_id: matter.id })
    return roles.map((role) => {
      const uid = staff.filter(({ role_id }) => role_id === role.role_id).map(({ user_id }) => user_id)
      return { ...role, uid, uid_text: uid.map((id) => users.get(id)?.real_name).join() }
    })
  }),
  /** The people that a form offers: client accounts for a contact, the possible staff of a matter, or all colleagues. */
  getRelatedMembers(call) {
    const opened = call.data.link_id ? matterOf(call) : undefined
    if (!isOn(call.data.contact_client_role)) return (opened ? staffChoices(opened) : colleaguesOf(call.org)).map(toPerson)
    opened?.rights.needColleague()
    return accountChoices(opened ?? { home: call.org })
  },
  modify(call) {
    const opened = matterOf(call)
    const { type, matter, home } = opened
    opened.rights.need(rights[type])
    saveStaff(type, matter.id, home, call.data.work_info)
    logMatterActivity(call, opened, '修改了办理人员')
    return withMessage('保存成功')
  },
})
