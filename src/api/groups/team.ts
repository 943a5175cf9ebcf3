import { defineGroup, del, get, put } from '../table.ts'

/** A team and its people, as the older pages ask for them. */
export const team = defineGroup({
  teamId: get('team', ''),
  save: put('team'),
  userList: get('team/member', ''),
  rights: put('team/member/:id'),
  freeze: del('team/member/:id'),
})
