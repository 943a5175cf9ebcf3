import { org } from '../../src/api/groups/org.ts'
import { answers } from '../call.ts'
import { listMembers } from '../organisation/members.ts'
import { found } from '../organisation/structure.ts'

export default answers(org, { member: listMembers, createOrg: found })
