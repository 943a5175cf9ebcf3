import { org } from '../../src/api/groups/org.ts'
import { defineRoutes } from '../call.ts'
import { listMembers } from '../organisation/members.ts'
import { createTeamOrFirm } from '../organisation/structure.ts'

export default defineRoutes(org, { member: listMembers, createOrg: createTeamOrFirm })
