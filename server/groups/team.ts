import { team } from '../../src/api/groups/team.ts'
import type { TeamMember } from '../../src/domain/people/team.ts'
import { defineRoutes, withMessage } from '../call.ts'
import { sizeOf } from '../organisation/colleagues.ts'
import { formerPeopleOf, giveLevel, peopleOf, removeMember, ticked } from '../organisation/members.ts'
import { rename } from '../organisation/structure.ts'

export default defineRoutes(team, {
  teamId: ({ org }) => ({ t_name: org.name, members_count: sizeOf(org) }),
  save(call) {
    rename(call, call.data.t_name)
    return withMessage('保存成功')
  },
  userList: ({ org }): TeamMember[] => [...peopleOf(org), ...formerPeopleOf(org)],
  rights(call) {
    giveLevel(call, ticked(call, call.id), call.data.type)
    return withMessage('操作成功')
  },
  freeze: (call) => removeMember(call, ticked(call, call.id)),
})
