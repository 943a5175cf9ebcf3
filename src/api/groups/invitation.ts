import { del, get, group, post, put } from '../table.ts'

/** Invitations to join an organisation. */
export const invitation = group({
  save: post('invitation'),
  update: put('invitation/:id', 'id'),
  del: del('invitation/:id'),
  list: get('invitations'),
})
