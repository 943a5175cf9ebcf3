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
import { LOCKED, moneyLog, ownerOf, RECEIVED_MEANWHILE } from './access.ts'
import { isBlank, keepPlan, planOf, readWhole, receivableFor } from './instalments.ts'
import { RECEIVED, reckon, STATE, yuan } from './money.ts'
import { addReceivable, instalments, type Receivable, receivableFields, receivables, shares } from './receivables.ts'
import { canOpenList, collectedBy, handledBy, matterNamed, moneyInSpace, moneyOf, moneyRight, requestedOrgIds } from './scope.ts'

const states = { 1: '全部未收回', 2: '部分收回', 3: '全部已收回' }

function shown(record: Receivable): ReceivableRow {
  const { received, pending, ...it } = reckon(record)
  const { name = '', code = '', word = '' } = matterLabel(it.linktype, it.linkid) ?? {}
  const status = !received ? 1 : pending ? 2 : 3
  return {
    id: it.id,
    title: it.title,
    r_amount: yuan(it.r_amount),
    effective_amount: yuan(it.effective_amount),
    actual_amount: yuan(received),
    pending_amount: yuan(pending),
    status,
    status_text: states[status],
    r_date: it.r_date ?? '',
    remark: it.remark ?? '',
    linktype: it.linktype,
    linktype_text: word,
    linkid: it.linkid,
    linkid_text: name,
    linkid_info: { name, code },
  }
}
const withPlan = (record: Receivable) => ({ ...shown(record), record_list: planOf(record) })

/** One page of the receivables of a matter and of the matters that belong to it, latest first. */
function matterReceivables(call: Call) {
  const opened = matterOf(call)
  opened.rights.need(moneyRight('view', opened.type, 'Receive'))
  const part = moneyOf(opened, call.user).receivables
  const isDetailed = call.data.isdetail === 'true' || call.data.isdetail === '1'
  return queryPage(receivables, { ...part, order: 'id DESC' }, call.data, isDetailed ? withPlan : shown, 1000)
}

const orders: Record<string, string> = {
  created_at: 'created_at DESC, id DESC',
  recent_date: '(SELECT max(date_r) FROM instalments WHERE receivable_id = receivables.id AND status = 2) DESC, id DESC',
}
/** Condition for receivables with at least one instalment that fulfils `condition`. */
const someInstalment = (condition: Condition | undefined) =>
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
    matterNamed(data.link_keyword),
    textFilter(data.keyword, 'title', 'remark'),
    amountRangeFilter('r_amount', data.amount_ys),
    amountRangeFilter(RECEIVED, data.amount_ss),
    someInstalment(dayRangeFilter('r_date', data.yd_time_range)),
    someInstalment(dayRangeFilter('date_r', data.ss_time_range)),
    codeFilter(STATE, data.receivable_status),
  )
  return queryEndlessPage(receivables, { ...where, order: findChoice(orders, data.orderBy) ?? 'id DESC' }, data, shown)
}

export const receivableForm = (call: Call) => ({ uid: call.user.id, team_lawyers: peopleChoices(call.org) })
export function receivableEditForm(call: Call) {
  const record = receivableFor(call, 'view')
  const data = withPlan(record)
  const payees = data.record_list.map(({ uid }) => uid)
  const owner = ownerOf(record)
  return { data, org_id: owner.id, team_lawyers: peopleChoices(owner, payees) }
}
export function receivableDetail(call: Call) {
  const record = receivableFor(call, 'view', call.data.id)
  return { ...withPlan(record), ...filingInfo(record) }
}

/** Reads the fields in the request; others keep their value. */
function read(data: Call['data']): Partial<Receivable> {
  if (data.title !== undefined && !data.title.trim()) refuse('请输入款项名称')
  if (data.r_amount === '') refuse('请输入应收金额')
  if (data.effective_amount === '') refuse('请输入可分配金额')
  return receivableFields(data)
}

/** The matter in the request, if the user may add receivables there. A stored receivable can only move within its organisation. */
function matterFor(call: Call, owner?: Org) {
  const { linkid, linktype } = call.data
  if (!linkid) refuse('请选择关联项')
  const type = readInteger(linktype, { from: 1, to: 3 }) as MatterType
  const opened = owner ? matterIn(owner, call, type, linkid) : matterOf(call, type, linkid)
  opened.rights.need(moneyRight('add', opened.type, 'Receive'))
  return opened
}

const noted = moneyLog('Receive')

export function storeReceivable(call: Call) {
  const { data, user } = call
  const { title = '', r_amount = 0, ...more } = read({ title: '', r_amount: '', effective_amount: '', ...data })
  const opened = matterFor(call)
  const entries = readRecords(data.record_data).filter((entry) => !isBlank(entry))
  const plan = entries.map((entry) => readWhole(opened.home, entry))
  const added = addReceivable({ ...more, title, r_amount, linktype: opened.type, linkid: opened.matter.id }, user.id, plan)
  noted(call, added, '添加了收款')
  return withMessage('保存成功', { id: added.id })
}

const hasApplications = (receivable_id: number) => instalments.all({ receivable_id }).some(({ frid, fbid }) => frid || fbid)
const distributed = '该款项已有收入分配，请先调整分配'

export function changeReceivable(call: Call) {
  const { data } = call
  const record = receivableFor(call, 'edit')
  const next = read(data)
  if ((next.effective_amount ?? record.effective_amount) < reckon(record).distributed) refuse(distributed)
  const linktype = readInteger(data.linktype, { otherwise: record.linktype })
  const moves = data.linkid !== undefined && (readInteger(data.linkid) !== record.linkid || linktype !== record.linktype)
  if (moves) {
    const { type, matter } = matterFor(call, ownerOf(record))
    receivableFor(call, 'del')
    if (hasApplications(record.id)) refuse(LOCKED)
    Object.assign(next, { linktype: type, linkid: matter.id })
  }
  receivables.update(record.id, next)
  keepPlan(
    ownerOf(receivables.get(record.id)!),
    record.id,
    readRecords(data.record_data).filter((entry) => !isBlank(entry)),
    call.user.id,
  )
  const changed = { ...record, ...next }
  if (moves) noted(call, record, '移出了收款')
  noted(call, changed, moves ? '添加了收款' : '修改了收款')
  return withMessage('保存成功')
}

export function removeReceivable(call: Call) {
  const record = receivableFor(call, 'del')
  const { id } = record
  if (hasApplications(id)) refuse(LOCKED)
  if (shares.find({ receivable_id: id })) refuse(distributed)
  if (call.data.shown_status === '1' && reckon(record).received) refuse(RECEIVED_MEANWHILE)
  instalments.remove({ receivable_id: id })
  receivables.remove({ id })
  noted(call, record, '删除了收款')
  return withMessage('删除成功')
}
