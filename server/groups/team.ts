import { team } from '../../src/api/groups/team.ts'
import type { TeamMember } from '../../src/domain/people/team.ts'
import { defineRoutes, withMessage } from '../call.ts'
import { memberCountOf } from '../organisation/colleagues.ts'
import { formerMemberRows, memberByListId, memberRows, removeMember, saveLevel } from '../organisation/members.ts'
import { renameOrg } from '../organisation/structure.ts'

export default defineRoutes(team, {
  teamId: ({ org }) => ({ t_name: org.name, members_count: memberCountOf(org) }),
  save(call) {
    renameOrg(call, call.data.t_name)
    return withMessage('保存成功')
  },
  userList: ({ org }): TeamMember[] => [...memberRows(org), ...formerMemberRows(org)],
  rights(call) {
    saveLevel(call, memberByListId(call, call.id), call.data.type)
    return withMessage('操作成功')
  },
  freeze: (call) => removeMember(call, memberByListId(call, call.id)),
})
