import { defineGroup, del, get, saveInPlace } from '../table.ts'

/** How income is distributed. */
export const distribution = defineGroup({
  list: get('receiptDistributions/index'),
  save: saveInPlace('receiptDistributions', 'receiptDistribution_id'),
  edit: get('receiptDistributions/edit'),
  deleted: del('receiptDistributions'),
  create: get('receiptDistributions/create'),
})
