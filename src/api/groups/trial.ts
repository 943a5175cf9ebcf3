import { defineGroup, del, get, save } from '../table.ts'

/** Hearing records of a case. */
export const trial = defineGroup({
  list: get('trial'),
  create: get('trial/create'),
  edit: get('trial/:id/edit'),
  save: save('trial'),
  deleted: del('trial/:id'),
})
