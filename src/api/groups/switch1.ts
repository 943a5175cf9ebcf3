import { group, post } from '../table.ts'

/** Making another organisation current. */
export const switch1 = group({
  switchTeam: post('switchTeam'),
})
