import { defineGroup, del, get, put } from '../table.ts'

/** Requests for a procedure of a case. */
export const process = defineGroup({
  saveProcess: put('firmprocess/:id'),
  delProcess: del('firmprocess/:id'),
  firmProcess: get('firmprocess/:id'),
})
