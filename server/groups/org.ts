import { org } from '../../src/api/groups/org.ts'
import { answers } from '../call.ts'
import { listMembers } from '../people/members.ts'
import { found } from '../people/organisations.ts'

export default answers(org, { member: listMembers, createOrg: found })
