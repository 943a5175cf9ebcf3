import { defineGroup, del, get, post, put } from '../table.ts'

/** Attachments of requests and their electronic signing. */
export const lawfile = defineGroup({
  lawfileChange: put('firmfile/:id'),
  lawfileDelete: del('firmfile/:id', 'id data'),
  firmfile: get('firmfile/:id/download', 'id data'),
  firmfileList: get('firmfile'),
  elecsignfile: post('elecsignfile'),
  elecsignatory: get('elecsignatory/:id'),
  putElecsignatory: put('elecsignatory/:id', 'id data'),
  getSignPageUrl: get('getSignPageUrl'),
})
