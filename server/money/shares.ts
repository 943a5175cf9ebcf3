import { readAmount } from '../../src/domain/money/amounts.ts'
import { ratioOf, type SharedReceivable } from '../../src/domain/money/distributions.ts'
import { matterLinkText } from '../../src/domain/money/records.ts'
import { type Call, withMessage } from '../call.ts'
import { matterOf, type OpenedMatter, rightsOn } from '../matters/access/door.ts'
import { type MatterType, matterLabel, matterTables } from '../matters/matters.ts'
import { peopleChoices, readColleagueId } from '../organisation/colleagues.ts'
import { type Org, orgIdsWithin } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { readDay, readFen, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { allOf, type Condition, inOrgs } from '../storage/db.ts'
import { amountRangeFilter, codeFilter, dayRangeFilter, textFilter } from '../storage/filters.ts'
import { queryPage } from '../storage/paging.ts'
import { isMoneyOf, moneyLogger, ownerOf } from './access.ts'
import { yuan } from './money.ts'
import { type Receivable, receivables, receivableWithMatter, type Share, shares } from './receivables.ts'
import { moneyRecordsOfMatter, moneyRight, recordsOfMattersNamed, recordsOfVisibleMatters } from './scope.ts'

const sharesOf = (receivable_id: number, { text, values }: Condition = { text: '1', values: [] }) =>
  shares.where(`receivable_id = ? AND ${text} ORDER BY id`, [receivable_id, ...values])

function matterText(linktype: MatterType, linkid: number) {
  const { word = '', name } = matterLabel(linktype, linkid) ?? {}
  return matterLinkText({ linktype_text: word }, name)
}

// The receivable's own remark is left out: the app would show it in place of the share's.
const toRow = ({ id, title, linktype, linkid, effective_amount }: Receivable, shareCondition?: Condition): SharedReceivable => ({
  receivable_id: id,
  title,
  linktype,
  linkid,
  link_type_name: matterText(linktype, linkid),
  link_receiptDistributions: sharesOf(id, shareCondition).map((share) => ({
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

/** The shares of a space, receivable by receivable: everybody's, or the user's own. */
function listSharesInSpace(call: Call) {
  const { data, user, rights } = call
  const canSeeAll = rights.may('viewAllDistribution') || rights.sees('distributionAll')
  const shareCondition = allOf(
    canSeeAll ? undefined : { text: 'uid = ?', values: [user.id] },
    codeFilter('uid', data.uid),
    textFilter(data.type, 'type'),
    dayRangeFilter('distribute_date', data.distribute_date),
    amountRangeFilter('amount', data.amount),
  )
  const where = allOf(
    { text: `id IN (SELECT receivable_id FROM shares WHERE ${shareCondition.text})`, values: shareCondition.values },
    inOrgs(orgIdsWithin(call.org)),
    codeFilter('linktype', data.link_type),
    recordsOfMattersNamed(data.link_keyword),
    textFilter(data.keyword, 'title'),
  )
  return queryPage(receivables, { ...where, order: 'id DESC' }, data, (record) => toRow(record, shareCondition), 5)
}

/** Condition for a matter and the matters that belong to it. Without `linkid` the request names a matter by its type and words of its name. */
const ofRequestedMatter = (call: Call) =>
  call.data.linkid
    ? moneyRecordsOfMatter('Distribution', matterOf(call), call.user)
    : allOf(
        codeFilter('linktype', call.data.link_type),
        recordsOfMattersNamed(call.data.link_keyword),
        recordsOfVisibleMatters('Distribution', call.user),
      )

/** One page of the receivables with shares: with `uid` in the request those of the space, else those of a matter. */
export function sharedReceivables(call: Call) {
  if (call.data.uid !== undefined) return listSharesInSpace(call)
  const withShares = { text: 'id IN (SELECT receivable_id FROM shares)', values: [] }
  const where = allOf(withShares, ofRequestedMatter(call))
  return queryPage(receivables, { ...where, order: 'id DESC' }, call.data, (record) => toRow(record))
}

/** Either of two rights is enough: the right for this kind of matter, or the right for the lists of shares. */
const hasShareRight = ({ type, rights }: Pick<OpenedMatter, 'type' | 'rights'>, verb: 'add' | 'edit' | 'del') =>
  rights.may(moneyRight(verb, type, 'Distribution')) || rights.may(`${verb}Distribution`)
function needShareRight(opened: Pick<OpenedMatter, 'type' | 'rights'>, verb: 'add' | 'edit' | 'del') {
  if (!hasShareRight(opened, verb)) refuse('无权限操作！')
}
function receivableForShares(call: Call, id: string | number, verb: 'add' | 'edit' | 'del') {
  const opened = receivableWithMatter(call, id)
  needShareRight(opened, verb)
  const { linktype, linkid } = call.data
  // The form was switched to another matter after the receivable had been chosen.
  if (linkid && (readInteger(linkid) !== opened.matter.id || readInteger(linktype) !== opened.type)) refuse('该收款不属于所选的关联对象')
  return opened
}

const distributedAmount = (receivable_id: number, exceptId = 0) =>
  shares.all({ receivable_id }).reduce((sum, { id, amount }) => sum + (id === exceptId ? 0 : amount), 0)

/** What is left of a receivable's income, after all its shares. */
const incomeFigures = ({ id, effective_amount }: Receivable) => ({
  effective_amount: yuan(effective_amount),
  n_distribute_amount: yuan(effective_amount - distributedAmount(id)),
})
const formChoices = (org: Org, uid: number, records: Receivable[]) => ({
  uid,
  team_lawyers: peopleChoices(org, [uid]),
  link_receivables: records.map(({ id, effective_amount }) => ({ id, effective_amount: yuan(effective_amount) })),
})

/** Receivables to choose from for a new share; with `receivable_id` only what is left of that receivable. */
export function shareForm(call: Call) {
  if (call.data.receivable_id) return incomeFigures(receivableForShares(call, call.data.receivable_id, 'add').record)
  const opened = matterOf(call)
  needShareRight(opened, 'add')
  const { type, matter, home } = opened
  return formChoices(home, call.user.id, receivables.all({ linktype: type, linkid: matter.id }))
}

const requestedShare = ({ data }: Call) => shares.get(data.receiptDistribution_id ?? '') ?? refuse('记录不存在或无权限查看')
function shareOf(call: Call, verb: 'edit' | 'del') {
  const share = requestedShare(call)
  return { share, opened: receivableForShares(call, share.receivable_id, verb) }
}
/** The receivable of a share that the user was given here: they may look at it without working on its matter. */
function receivableOfOwnShare({ user, org }: Call, { uid, receivable_id }: { uid: number; receivable_id: number }): Receivable | undefined {
  const receivable = receivables.get(receivable_id)
  return receivable && uid === user.id && isMoneyOf(org, receivable) ? receivable : undefined
}
export function shareEditForm(call: Call) {
  const share = requestedShare(call)
  const record = receivableOfOwnShare(call, share) ?? receivableForShares(call, share.receivable_id, 'edit').record
  const { linktype, linkid, effective_amount } = record
  const rights = rightsOn(linktype, matterTables[linktype].get(linkid)!, call.user)
  const may = (verb: 'edit' | 'del') => Number(Boolean(rights && hasShareRight({ type: linktype, rights }, verb)))
  return {
    may_edit: may('edit'),
    may_delete: may('del'),
    data: { ...share, linktype, linkid, amount: yuan(share.amount), ratio: ratioOf(share.amount / 100, effective_amount / 100) },
    ...formChoices(ownerOf(record), share.uid, [record]),
    ...incomeFigures(record),
  }
}

const logDistribution = moneyLogger('Distribution')

/** Stores a new or changed share. It cannot exceed what is left of the receivable's income. */
function saveShare(call: Call, opened: OpenedMatter & { record: Receivable }, previousShare?: Share) {
  const data = {
    ...(previousShare && { ...previousShare, amount: yuan(previousShare.amount), uid: String(previousShare.uid) }),
    ...call.data,
  }
  const { record } = opened
  if (!data.type?.trim()) refuse('分配类型不可为空')
  if (readAmount(data.amount ?? '').fen <= 0) refuse('分配金额必须大于0')
  const amount = readFen(data.amount)
  if (amount > record.effective_amount - distributedAmount(record.id, previousShare?.id)) refuse('分配金额不能大于待分配金额')
  const share = {
    amount,
    type: data.type!.trim(),
    remark: data.remark ?? '',
    distribute_date: readDay(data.distribute_date),
    uid: readColleagueId(opened.home, data.uid, previousShare?.uid),
  }
  if (previousShare) shares.update(previousShare.id, share)
  const { id } = previousShare ?? shares.insert({ ...share, receivable_id: record.id })
  logDistribution(call, record, previousShare ? '修改了收入分配' : '添加了收入分配')
  return withMessage('保存成功', { id })
}
export const createShare = (call: Call) => saveShare(call, receivableForShares(call, call.data.receivable_id ?? '', 'add'))
export function changeShare(call: Call) {
  const { share, opened } = shareOf(call, 'edit')
  return saveShare(call, opened, share)
}

export function removeShare(call: Call) {
  const { share, opened } = shareOf(call, 'del')
  shares.remove({ id: share.id })
  logDistribution(call, opened.record, '删除了收入分配')
  return withMessage('删除成功')
}
