import { defineGroup, post } from '../table.ts'

/** Making another organisation current. */
export const switch1 = defineGroup({
  switchTeam: post('switchTeam'),
})
