import { del, get, group, put } from '../table.ts'

/** Requests for a procedure of a case. */
export const process = group({
  saveProcess: put('firmprocess/:id'),
  delProcess: del('firmprocess/:id'),
  firmProcess: get('firmprocess/:id'),
})
