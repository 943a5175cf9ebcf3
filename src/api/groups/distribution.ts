import { del, get, group, saveInPlace } from '../table.ts'

/** How income is distributed. */
export const distribution = group({
  list: get('receiptDistributions/index'),
  save: saveInPlace('receiptDistributions', 'receiptDistribution_id'),
  edit: get('receiptDistributions/edit'),
  deleted: del('receiptDistributions'),
  create: get('receiptDistributions/create'),
})
