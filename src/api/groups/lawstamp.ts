import { defineGroup, del, get, post, save } from '../table.ts'

/** Seal requests and signatories. */
export const lawstamp = defineGroup({
  create: get('firmstamp/create', ''),
  save: save('firmstamp'),
  look: get('firmstamp/:id'),
  edit: get('firmstamp/:id/edit'),
  del: del('firmstamp/:id'),
  signList: get('elecsignatory'),
  elecsignatory: post('elecsignatory'),
  elecfirm: get('elecfirm', ''),
})
