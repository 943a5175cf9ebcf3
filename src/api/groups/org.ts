import { get, group, post } from '../table.ts'

/** Creating a team or firm; members for filters and pickers. */
export const org = group({
  createOrg: post('createOrg'),
  member: get('member'),
})
