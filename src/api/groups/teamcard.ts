import { defineGroup, get } from '../table.ts'

/** Cards of teams and firms. */
export const teamcard = defineGroup({
  look: get('teamcard'),
  serviceList: get('teamservice'),
  serviceLook: get('teamservice/:id'),
  exampleList: get('teamcases'),
  exampleLook: get('teamcases/:id'),
  cardMemberList: get('namecard/team'),
  getTeamNcQrcode: get('getTeamNcQrcode'),
})
