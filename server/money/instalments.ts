import type { StoredInstalment } from '../../src/domain/money/instalments.ts'
import type { InstalmentRow } from '../../src/domain/money/records.ts'
import { requests, statusTexts } from '../approvals/requests.ts'
import { type Call, withMessage } from '../call.ts'
import { matterLabel } from '../matters/matters.ts'
import { peopleChoices, readColleagueId } from '../organisation/colleagues.ts'
import type { Org } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { type FieldReaders, type FormFields, readDay, readFen, readFields, readInteger, readText } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { allOf } from '../storage/db.ts'
import { amountRangeFilter, codeFilter, dayRangeFilter, textFilter } from '../storage/filters.ts'
import { queryEndlessPage } from '../storage/paging.ts'
import { now } from '../time.ts'
import { LOCKED_MESSAGE, moneyLogger, moneyRecordOpener, ownerOf, RECEIVED_MEANWHILE_MESSAGE } from './access.ts'
import { yuan } from './money.ts'
import { receiptApplications } from './receipts.ts'
import { type Instalment, instalments, type Receivable, receivables } from './receivables.ts'
import { recordsOfMattersNamed } from './scope.ts'
import { canOpenList, moneyInSpace, ofFewReceivables, requestedOrgIds } from './space.ts'

export const receivableOf = moneyRecordOpener(receivables, 'receivables')

const today = () => now().slice(0, 10)
const OVERDUE = `status = 1 AND r_date > '' AND r_date < ?`
const isOverdue = ({ status, r_date }: Instalment) => status === 1 && Boolean(r_date) && r_date < today()

export const applicationStates = ['待确认', '已确认'] as const

/** An instalment as forms and details take it. */
function toDetails({ receivable_id, ...instalment }: Instalment): StoredInstalment {
  const receipt = receiptApplications.get(instalment.frid)
  const invoice = requests.get(instalment.fbid)
  return {
    ...instalment,
    linkid: receivable_id,
    amount: yuan(instalment.amount ?? 0),
    kp_amount: yuan(instalment.kp_amount ?? 0),
    uid_text: users.get(instalment.uid)?.real_name ?? '',
    overdue_status: isOverdue({ receivable_id, ...instalment }) ? 2 : 1,
    firm_apply: {
      frid_status: receipt?.status ?? 0,
      frid_status_text: receipt ? applicationStates[receipt.status] : '',
      fbid_status: invoice?.status ?? 0,
      fbid_status_text: invoice ? statusTexts[invoice.status] : '',
      fbid_code: invoice?.code ?? '',
    },
  }
}
export const planOf = ({ id }: Pick<Receivable, 'id'>) => instalments.all({ receivable_id: id }).map(toDetails)

/** A row of a list also has the receivable's title and its matter. */
function toRow(instalment: Instalment): InstalmentRow {
  const { title, linktype, linkid } = receivables.get(instalment.receivable_id)!
  const { name = '', code = '', word = '' } = matterLabel(linktype, linkid) ?? {}
  return {
    ...toDetails(instalment),
    title,
    record_r_date: instalment.r_date,
    record_actual_amount: instalment.status === 2 ? yuan(instalment.amount) : '',
    linktype,
    linktype_text: word,
    linkid_text: name,
    linkid_info: { name, code },
  }
}

/** One page of the space's instalments: what came in, the latest first, or what is to come. */
export function listInstalments(call: Call) {
  const { data } = call
  if (!canOpenList(call, 'instalments')) refuse('抱歉，无权限查看')
  const overdue = data.overdue_status && { text: data.overdue_status === '2' ? OVERDUE : `NOT (${OVERDUE})`, values: [today()] }
  const where = allOf(
    moneyInSpace(call, true, requestedOrgIds(call)).instalments,
    codeFilter('status', data.record_status),
    codeFilter('uid', data.uid),
    ofFewReceivables(
      codeFilter('linktype', data.linktype),
      textFilter(data.title, 'title'),
      recordsOfMattersNamed(data.link_keyword),
      textFilter(data.keyword, 'title', 'remark'),
      amountRangeFilter('r_amount', data.amount_ys),
    ),
    amountRangeFilter('amount', data.amount_ss),
    dayRangeFilter('r_date', data.yd_time_range),
    dayRangeFilter('date_r', data.ss_time_range),
    dayRangeFilter('kp_date', data.kp_date),
    overdue || undefined,
  )
  return queryEndlessPage(instalments, { ...where, order: data.record_status === '2' ? 'date_r DESC, id DESC' : 'id DESC' }, data, toRow)
}

const readers: FieldReaders<Omit<Instalment, 'id' | 'receivable_id' | 'frid' | 'fbid'>, [Org, Instalment | undefined]> = {
  amount: readFen,
  r_date: readDay,
  date_r: readDay,
  status: (text) => (text === '2' ? 2 : 1),
  kp_date: readDay,
  kp_amount: readFen,
  // An emptied `uid` keeps the stored one: every instalment has a payee.
  uid: (text, owner, previousInstalment) => readColleagueId(owner, text, previousInstalment?.uid) || undefined,
  remark: readText,
  remind_time: readDay,
}
/** Reads the fields in an entry; others are left out. */
const readInstalment = (owner: Org, entry: FormFields, previousInstalment?: Instalment) =>
  readFields(readers, entry, owner, previousInstalment)

/** Whether the request comes from a page on which the payment was still to be received. */
const isReceivedMeanwhile = ({ status }: Instalment, { shown_status }: FormFields) => status === 2 && shown_status === '1'

/**
 * Refuses to change an amount that an application covers, the status and day of a receipt that the firm has confirmed, and a receipt that
 * the user has not seen.
 */
function updateInstalment(previousInstalment: Instalment, changes: Partial<Instalment>, entry: FormFields) {
  const isChanged = (...names: (keyof Instalment)[]) =>
    names.some((name) => changes[name] !== undefined && (changes[name] || 0) !== (previousInstalment[name] || 0))
  const isConfirmed = receiptApplications.get(previousInstalment.frid)?.status === 1
  if (
    (previousInstalment.frid && isChanged('amount')) ||
    (previousInstalment.fbid && isChanged('kp_amount')) ||
    (isConfirmed && isChanged('status', 'date_r'))
  )
    refuse(LOCKED_MESSAGE)
  if (isReceivedMeanwhile(previousInstalment, entry) && isChanged('amount', 'status', 'date_r')) refuse(RECEIVED_MEANWHILE_MESSAGE)
  instalments.update(previousInstalment.id, changes)
}

const emptyEntry = Object.fromEntries(Object.keys(readers).map((name) => [name, '']))
/** Reads an entry of a receivable's form. The form sends whole instalments, so a missing field is empty. */
export function readWholeInstalment(owner: Org, { id: _id, ...entry }: FormFields, previousInstalment?: Instalment) {
  if (entry.status === '2' && !entry.date_r) refuse('收款状态为已收款时，必须选择实际收款日期')
  return readInstalment(owner, { ...emptyEntry, ...entry }, previousInstalment)
}
export const isEmptyEntry = (entry: FormFields) => !Object.keys(entry).length

/**
 * Stores the entries of a receivable's form. An entry with an id replaces that instalment, others are new with `uid` as payee. Instalments
 * without an entry stay.
 */
export function saveInstalments(owner: Org, receivable_id: number, entries: FormFields[], uid: number) {
  for (const entry of entries) {
    if (!entry.id) {
      instalments.insert({ frid: 0, fbid: 0, uid, ...readWholeInstalment(owner, entry), receivable_id })
      continue
    }
    const previousInstalment = instalments.find({ id: readInteger(entry.id), receivable_id }) ?? refuse('收款计划不存在')
    updateInstalment(previousInstalment, readWholeInstalment(owner, entry, previousInstalment), entry)
  }
}

/** An instalment that the user may see or change with its receivable. */
export function instalmentOf(call: Call, verb: 'view' | 'edit' | 'del', id: string | number = call.id) {
  const instalment = instalments.get(id) ?? refuse('记录不存在或无权限查看')
  return { instalment, receivable: receivableOf(call, verb, instalment.receivable_id) }
}
const logReceivable = moneyLogger('Receive')

export const instalmentForm = (call: Call) => ({ uid: call.user.id, status: 1, team_lawyers: peopleChoices(call.org) })
export function instalmentEditForm(call: Call) {
  const { instalment, receivable } = instalmentOf(call, 'view')
  return { data: toDetails(instalment), team_lawyers: peopleChoices(ownerOf(receivable), [instalment.uid]) }
}

export function createInstalment(call: Call) {
  const { data, user } = call
  if (!receivables.get(data.linkid ?? '')) refuse('应收款项不存在')
  const receivable = receivableOf(call, 'edit', data.linkid)
  const { id } = instalments.insert({
    amount: 0,
    status: 1,
    kp_amount: 0,
    uid: user.id,
    frid: 0,
    fbid: 0,
    ...readInstalment(ownerOf(receivable), data),
    receivable_id: receivable.id,
  })
  logReceivable(call, receivable, '添加了收款计划')
  return withMessage('保存成功', { id })
}

export function changeInstalment(call: Call) {
  const { instalment, receivable } = instalmentOf(call, 'edit')
  updateInstalment(instalment, readInstalment(ownerOf(receivable), call.data, instalment), call.data)
  logReceivable(call, receivable, '修改了收款计划')
  return withMessage('保存成功')
}

export function removeInstalment(call: Call) {
  const { instalment, receivable } = instalmentOf(call, 'del')
  if (instalment.frid || instalment.fbid) refuse(LOCKED_MESSAGE)
  if (isReceivedMeanwhile(instalment, call.data)) refuse(RECEIVED_MEANWHILE_MESSAGE)
  instalments.remove({ id: instalment.id })
  logReceivable(call, receivable, '删除了收款计划')
  return withMessage('删除成功')
}
