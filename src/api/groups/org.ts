import { get, group, post } from '../table'

/** Creating a team or firm; members for filters and pickers. */
export const org = group({
  createOrg: post('createOrg'),
  member: get('member'),
})
