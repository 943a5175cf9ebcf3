import { defineGroup, get, post } from '../table.ts'

/** Creating a team or firm; members for filters and pickers. */
export const org = defineGroup({
  createOrg: post('createOrg'),
  member: get('member'),
})
