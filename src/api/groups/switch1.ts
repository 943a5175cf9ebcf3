import { group, post } from '../table'

/** Making another organisation current. */
export const switch1 = group({
  switchTeam: post('switchTeam'),
})
