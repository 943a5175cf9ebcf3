import type { Receivable as ReceivableRow } from '../../src/domain/money/records.ts'
import { filingInfo } from '../approvals/filings.ts'
import { type Call, withMessage } from '../call.ts'
import { matterIn, matterOf } from '../matters/access/door.ts'
import { type MatterType, matterLabel } from '../matters/matters.ts'
import { peopleChoices } from '../organisation/colleagues.ts'
import type { Org } from '../organisation/orgs.ts'
import { findChoice, readInteger, readRecords } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { allOf, type Condition } from '../storage/db.ts'
import { amountRangeFilter, codeFilter, dayRangeFilter, textFilter } from '../storage/filters.ts'
import { queryEndlessPage, queryPage } from '../storage/paging.ts'
import { LOCKED_MESSAGE, moneyLogger, ownerOf, RECEIVED_MEANWHILE_MESSAGE } from './access.ts'
import { isEmptyEntry, planOf, readWholeInstalment, receivableOf, saveInstalments } from './instalments.ts'
import { RECEIVABLE_STATE, RECEIVED_AMOUNT, withFigures, yuan } from './money.ts'
import { addReceivable, instalments, type Receivable, readReceivableFields, receivables, shares } from './receivables.ts'
import { moneyOf, moneyRight, recordsOfMattersNamed } from './scope.ts'
import { canOpenList, collectedBy, handledBy, moneyInSpace, requestedOrgIds } from './space.ts'

const states = { 1: '全部未收回', 2: '部分收回', 3: '全部已收回' }

function toRow(record: Receivable): ReceivableRow {
  const { received, pending, ...receivable } = withFigures(record)
  const { name = '', code = '', word = '' } = matterLabel(receivable.linktype, receivable.linkid) ?? {}
  const status = !received ? 1 : pending ? 2 : 3
  return {
    id: receivable.id,
    title: receivable.title,
    r_amount: yuan(receivable.r_amount),
    effective_amount: yuan(receivable.effective_amount),
    actual_amount: yuan(received),
    pending_amount: yuan(pending),
    status,
    status_text: states[status],
    r_date: receivable.r_date ?? '',
    remark: receivable.remark ?? '',
    linktype: receivable.linktype,
    linktype_text: word,
    linkid: receivable.linkid,
    linkid_text: name,
    linkid_info: { name, code },
  }
}
const toDetails = (record: Receivable) => ({ ...toRow(record), record_list: planOf(record) })

/** One page of the receivables of a matter and of the matters that belong to it, latest first. */
function matterReceivables(call: Call) {
  const opened = matterOf(call)
  opened.rights.need(moneyRight('view', opened.type, 'Receive'))
  const part = moneyOf(opened, call.user).receivables
  const isDetailed = call.data.isdetail === 'true' || call.data.isdetail === '1'
  return queryPage(receivables, { ...part, order: 'id DESC' }, call.data, isDetailed ? toDetails : toRow, 1000)
}

const sortOrders: Record<string, string> = {
  created_at: 'created_at DESC, id DESC',
  recent_date: '(SELECT max(date_r) FROM instalments WHERE receivable_id = receivables.id AND status = 2) DESC, id DESC',
}
/** The receivables with the latest thousand receipts: they fill the first pages, and are put in order in a fraction of the time. */
const latelyReceived: Condition = {
  text: `id IN (SELECT receivable_id FROM instalments WHERE status = 2 AND date_r >=
    (SELECT date_r FROM instalments WHERE status = 2 ORDER BY date_r DESC LIMIT 1 OFFSET 1000))`,
  values: [],
}
/** Condition for receivables with at least one instalment that fulfils `condition`. */
const withInstalment = (condition: Condition | undefined) =>
  condition && {
    text: `EXISTS (SELECT 1 FROM instalments WHERE receivable_id = receivables.id AND ${condition.text})`,
    values: condition.values,
  }

/** One page of what is owed: in a matter that the request names, else in the space. */
export function listReceivables(call: Call) {
  const { data } = call
  if (data.linkid) return matterReceivables(call)
  if (!canOpenList(call, 'receivables')) refuse('抱歉，无权限查看')
  const where = allOf(
    moneyInSpace(call, true, requestedOrgIds(call)).receivables,
    codeFilter('linktype', data.linktype),
    data.uid ? collectedBy(readInteger(data.uid)) : undefined,
    data.work_uid ? handledBy(readInteger(data.work_uid)) : undefined,
    textFilter(data.title, 'title'),
    recordsOfMattersNamed(data.link_keyword),
    textFilter(data.keyword, 'title', 'remark'),
    amountRangeFilter('r_amount', data.amount_ys),
    amountRangeFilter(RECEIVED_AMOUNT, data.amount_ss),
    withInstalment(dayRangeFilter('r_date', data.yd_time_range)),
    withInstalment(dayRangeFilter('date_r', data.ss_time_range)),
    codeFilter(RECEIVABLE_STATE, data.receivable_status),
  )
  const order = findChoice(sortOrders, data.orderBy) ?? 'id DESC'
  const pageWhere = (condition: Condition) => queryEndlessPage(receivables, { ...condition, order }, data, toRow)
  if (data.orderBy === 'recent_date') {
    const page = pageWhere(allOf(latelyReceived, where))
    // Without a next page, older receivables may belong on this one.
    if (page.last_page > page.current_page) return page
  }
  return pageWhere(where)
}

export const receivableForm = (call: Call) => ({ uid: call.user.id, team_lawyers: peopleChoices(call.org) })
export function receivableEditForm(call: Call) {
  const record = receivableOf(call, 'view')
  const data = toDetails(record)
  const payees = data.record_list.map(({ uid }) => uid)
  const owner = ownerOf(record)
  return { data, org_id: owner.id, team_lawyers: peopleChoices(owner, payees) }
}
export function receivableDetail(call: Call) {
  const record = receivableOf(call, 'view', call.data.id)
  return { ...toDetails(record), ...filingInfo(record) }
}

/** Reads the fields in the request; others keep their value. */
function readReceivable(data: Call['data']): Partial<Receivable> {
  if (data.title !== undefined && !data.title.trim()) refuse('请输入款项名称')
  if (data.r_amount === '') refuse('请输入应收金额')
  if (data.effective_amount === '') refuse('请输入可分配金额')
  return readReceivableFields(data)
}

/** The matter in the request, if the user may add receivables there. A stored receivable can only move within its organisation. */
function requestedMatter(call: Call, owner?: Org) {
  const { linkid, linktype } = call.data
  if (!linkid) refuse('请选择关联项')
  const type = readInteger(linktype, { from: 1, to: 3 }) as MatterType
  const opened = owner ? matterIn(owner, call, type, linkid) : matterOf(call, type, linkid)
  opened.rights.need(moneyRight('add', opened.type, 'Receive'))
  return opened
}

const logReceivable = moneyLogger('Receive')

export function createReceivable(call: Call) {
  const { data, user } = call
  const { title = '', r_amount = 0, ...otherFields } = readReceivable({ title: '', r_amount: '', effective_amount: '', ...data })
  const opened = requestedMatter(call)
  const entries = readRecords(data.record_data).filter((entry) => !isEmptyEntry(entry))
  const plan = entries.map((entry) => readWholeInstalment(opened.home, entry))
  const newReceivable = addReceivable({ ...otherFields, title, r_amount, linktype: opened.type, linkid: opened.matter.id }, user.id, plan)
  logReceivable(call, newReceivable, '添加了收款')
  return withMessage('保存成功', { id: newReceivable.id })
}

const hasApplications = (receivable_id: number) => instalments.all({ receivable_id }).some(({ frid, fbid }) => frid || fbid)
const DISTRIBUTED_MESSAGE = '该款项已有收入分配，请先调整分配'

export function changeReceivable(call: Call) {
  const { data } = call
  const record = receivableOf(call, 'edit')
  const changes = readReceivable(data)
  if ((changes.effective_amount ?? record.effective_amount) < withFigures(record).distributed) refuse(DISTRIBUTED_MESSAGE)
  const linktype = readInteger(data.linktype, { otherwise: record.linktype })
  const isMoved = data.linkid !== undefined && (readInteger(data.linkid) !== record.linkid || linktype !== record.linktype)
  if (isMoved) {
    const { type, matter } = requestedMatter(call, ownerOf(record))
    receivableOf(call, 'del')
    if (hasApplications(record.id)) refuse(LOCKED_MESSAGE)
    Object.assign(changes, { org_id: matter.org_id, linktype: type, linkid: matter.id })
  }
  receivables.update(record.id, changes)
  saveInstalments(
    ownerOf(receivables.get(record.id)!),
    record.id,
    readRecords(data.record_data).filter((entry) => !isEmptyEntry(entry)),
    call.user.id,
  )
  const updatedReceivable = { ...record, ...changes }
  if (isMoved) logReceivable(call, record, '移出了收款')
  logReceivable(call, updatedReceivable, isMoved ? '添加了收款' : '修改了收款')
  return withMessage('保存成功')
}

export function removeReceivable(call: Call) {
  const record = receivableOf(call, 'del')
  const { id } = record
  if (hasApplications(id)) refuse(LOCKED_MESSAGE)
  if (shares.find({ receivable_id: id })) refuse(DISTRIBUTED_MESSAGE)
  if (call.data.shown_status === '1' && withFigures(record).received) refuse(RECEIVED_MEANWHILE_MESSAGE)
  instalments.remove({ receivable_id: id })
  receivables.remove({ id })
  logReceivable(call, record, '删除了收款')
  return withMessage('删除成功')
}
