import { worker } from '../../src/api/groups/worker.ts'
import { answers, clients, refuse } from '../call.ts'
import { workerRoles } from '../matters/caseKinds.ts'
import { matterOf } from '../matters/door.ts'
import { workers } from '../matters/matters.ts'
import { users } from '../people/accounts.ts'

export default answers(worker, {
  /** The roles of a kind, and on one matter who has them. */
  list: clients((call) => {
    const roles = workerRoles[Number(call.data.link_type)] ?? refuse('类型有误')
    if (!call.data.link_id) return roles
    const { type, matter } = matterOf(call)
    const staff = workers.all({ type, matter_id: matter.id })
    return roles.map((role) => {
      const uid = staff.filter(({ role_id }) => role_id === role.role_id).map(({ user_id }) => user_id)
      return { ...role, uid, uid_text: uid.map((id) => users.get(id)?.real_name).join() }
    })
  }),
})
