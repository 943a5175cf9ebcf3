import { defineGroup, del, get, save } from '../table.ts'

/** Contacts of a client. */
export const clcontact = defineGroup({
  list: get('clcontact'),
  detail: get('clcontact/:id'),
  edit: get('clcontact/:id/edit'),
  save: save('clcontact'),
  deleted: del('clcontact/:id', 'data id'),
  getRelatedMembers: get('user/getRelatedMembers'),
})
