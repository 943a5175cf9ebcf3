import { org } from '../../src/api/groups/org.ts'
import { defineRoutes, forClients } from '../call.ts'
import { listMembers } from '../organisation/members.ts'
import { createTeamOrFirm } from '../organisation/structure.ts'

export default defineRoutes(org, { member: listMembers, createOrg: forClients(createTeamOrFirm) })
