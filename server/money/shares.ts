import { ratioOf } from '../../src/domain/money/distributions.ts'
import { type Call, told } from '../call.ts'
import { holding } from '../db.ts'
import { logged } from '../matters/log.ts'
import { type MatterType, tableNames } from '../matters/matters.ts'
import { nameColumns } from '../matters/scope.ts'
import { pageFrom } from '../paging.ts'
import { users } from '../people/accounts.ts'
import { whole } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { yuan } from './money.ts'
import { type Receivable, receivableOf, receivables, shares } from './receivables.ts'
import { mattersWith, moneyRight } from './scope.ts'

// The receivable's own remark is left out: the app would show it in place of the share's.
const shown = ({ id, title, linktype, linkid, effective_amount }: Receivable) => ({
  receivable_id: id,
  title,
  linktype,
  linkid,
  link_receiptDistributions: shares.all({ receivable_id: id }).map((share) => ({
    receiptDistribution_id: share.id,
    type: share.type,
    uid: share.uid,
    uid_text: users.get(share.uid)?.real_name ?? '',
    amount: yuan(share.amount),
    ratio: ratioOf(share.amount / 100, effective_amount / 100),
    distribute_date: share.distribute_date,
    remark: share.remark,
  })),
})

/** One page of the receivables that are shared out, of matters of a kind whose names hold these words. */
export function sharedReceivables(call: Call) {
  const type = whole(call.data.link_type, { from: 1, to: 3 }) as MatterType
  const { text, values } = mattersWith('Distribution', type, call.user)
  const where = {
    text: `linktype = ? AND id IN (SELECT receivable_id FROM shares)
      AND EXISTS (SELECT 1 FROM ${tableNames[type]} WHERE id = linkid AND ${nameColumns[type]} LIKE ? ESCAPE '\\' AND ${text})`,
    values: [type, holding(call.data.link_keyword ?? ''), ...values],
    order: 'id DESC',
  }
  return pageFrom(receivables, where, call.data, shown)
}

export function removeShare(call: Call) {
  const share = shares.get(call.data.receiptDistribution_id ?? '') ?? refuse('记录不存在或无权限查看')
  const opened = receivableOf(call, share.receivable_id)
  opened.rights.need(moneyRight('del', opened.type, 'Distribution'))
  shares.remove({ id: share.id })
  logged(call, opened, '删除了收入分配', opened.record.title)
  return told('删除成功')
}
