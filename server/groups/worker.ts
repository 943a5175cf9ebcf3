import { worker } from '../../src/api/groups/worker.ts'
import { answers, refuse } from '../call.ts'
import { workerRoles } from '../matters/caseKinds.ts'
import { type MatterType, matterByCode, mayOpen, workers } from '../matters/matters.ts'
import { users } from '../people/accounts.ts'

export default answers(worker, {
  /** The roles of a kind, and on one matter who has them. */
  list({ data, user, org, rights }) {
    const type = Number(data.link_type) as MatterType
    const roles = workerRoles[type] ?? refuse('类型有误')
    if (!data.link_id) return roles
    const matter = matterByCode(type, data.link_id)
    if (!matter || !mayOpen(type, matter, user, org, rights)) refuse('抱歉，无权限查看')
    const staff = workers.all({ type, matter_id: matter.id })
    return roles.map((role) => ({
      ...role,
      users: staff
        .filter(({ role_id }) => role_id === role.role_id)
        .map(({ user_id }) => ({ uid: user_id, real_name: users.get(user_id)?.real_name })),
    }))
  },
})
