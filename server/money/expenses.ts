import type { Expense as ExpenseRow } from '../../src/domain/money/records.ts'
import { filingInfo } from '../approvals/filings.ts'
import { requests, statusTexts } from '../approvals/requests.ts'
import { type Call, withMessage } from '../call.ts'
import { matterIn, matterOf, onMatterRemoval, registerMatterRecords } from '../matters/access/door.ts'
import { type MatterType, matterLabel } from '../matters/matters.ts'
import { peopleChoices, readColleagueId } from '../organisation/colleagues.ts'
import { type Org, orgs } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { type FieldReaders, readDay, readFen, readFields, readInteger, readText } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { allOf, defineTable, run } from '../storage/db.ts'
import { codeFilter, dayRangeFilter, textFilter } from '../storage/filters.ts'
import { queryEndlessPage, queryPage } from '../storage/paging.ts'
import { isMoneyOf, LOCKED_MESSAGE, moneyLogger, moneyRecordOpener, ownerOf } from './access.ts'
import { yuan } from './money.ts'
import { moneyOf, moneyRight, recordsOfMattersNamed, recordsOfMatterTypes } from './scope.ts'
import { canOpenList, moneyInSpace, requestedOrgIds } from './space.ts'

/** What was spent. Amounts are whole fen. */
export interface Expense {
  id: number
  /** The organisation of the matter that the expense has joined, else the space in which it was stored. */
  org_id: number
  linktype: MatterType
  linkid: number
  title: string
  amount: number
  hdate: string
  /** Who bears it: 1 the spender, 2 the client, 3 the organisation. */
  payer: 1 | 2 | 3
  /** 0 nothing to reimburse, 1 to be reimbursed, 2 reimbursed. */
  rstatus: 0 | 1 | 2
  /** Who spent it. */
  uid: number
  mark: string
  /** The latest application for its reimbursement; 0 for none. */
  feid: number
}
export const expenses = defineTable<Expense>(
  'expenses',
  {
    org_id: 'integer',
    linktype: 'integer',
    linkid: 'integer',
    title: 'text',
    amount: 'integer',
    hdate: 'text',
    payer: 'integer',
    rstatus: 'integer',
    uid: 'integer',
    mark: 'text',
    feid: 'integer',
  },
  ['linktype, linkid', 'hdate', 'uid'],
)
registerMatterRecords(expenses, 'linktype', 'linkid')
export const expenseOf = moneyRecordOpener(expenses, 'expenses')

/** The expense's application while it is under review or passed. A refused or withdrawn application does not count. */
export function activeApplicationOf({ feid }: Pick<Expense, 'feid'>) {
  const latest = requests.get(feid ?? 0)
  return latest && latest.status > 0 ? latest : undefined
}

/** Locks the applications of deleted expenses that have not passed: they cannot be submitted again. */
const lockApplications = (where: string, ...values: number[]) =>
  run(`UPDATE requests SET is_lock = 1 WHERE status < 2 AND id IN (SELECT feid FROM expenses WHERE ${where})`, values)
onMatterRemoval(({ type, matter: { id } }) => lockApplications('linktype = ? AND linkid = ?', type, id))

const payers = { 1: '本人', 2: '客户', 3: '单位' }
const states = ['无需报销', '待报销', '已报销'] as const

function toRow({ amount, org_id: _org, ...expense }: Expense): ExpenseRow {
  const { name = '', code = '', word = '' } = matterLabel(expense.linktype, expense.linkid) ?? {}
  const application = activeApplicationOf(expense)
  return {
    ...expense,
    feid: application?.id ?? 0,
    amount: yuan(amount),
    payer_text: payers[expense.payer] ?? '',
    rstatus: states[expense.rstatus] ?? '',
    uid_text: users.get(expense.uid)?.real_name ?? '',
    linktype_text: word,
    linkid_code: code,
    linkid_info: { name, code },
    ...filingInfo(expense),
    ...(application && {
      firm_apply: {
        created_at: application.created_at,
        feid_code: application.code,
        feid_status_text: statusTexts[application.status],
      },
    }),
  }
}

/** One page of expenses, latest first: of the matter in the request and the matters that belong to it, else of the space. */
export function listExpenses(call: Call) {
  const { data } = call
  const order = 'hdate DESC, id DESC'
  if (data.linkid) {
    const opened = matterOf(call)
    // Clients of the firm get an empty list instead of a refusal.
    if (opened.rights.role !== 'client') opened.rights.need(moneyRight('view', opened.type, 'Expense'))
    return queryPage(expenses, { ...moneyOf(opened, call.user).expenses, order }, data, toRow)
  }
  if (!canOpenList(call, 'expenses')) refuse('抱歉，无权限查看')
  const where = allOf(
    moneyInSpace(call, true, requestedOrgIds(call)).expenses,
    codeFilter('uid', data.uid),
    recordsOfMatterTypes(data.linktype),
    recordsOfMattersNamed(data.link_keyword),
    textFilter(data.keyword, 'title'),
    dayRangeFilter('hdate', data.hdate),
  )
  return queryEndlessPage(expenses, { ...where, order }, data, toRow)
}

export const expenseForm = (call: Call) => ({ uid: call.user.id, team_lawyers: peopleChoices(call.org) })
export function expenseEditForm(call: Call) {
  const expense = expenseOf(call, 'view')
  const owner = ownerOf(expense)
  return { data: { ...toRow(expense), rstatus: expense.rstatus }, org_id: owner.id, team_lawyers: peopleChoices(owner, [expense.uid]) }
}

const requiredFields = {
  title: '请填写费用名称',
  amount: '请填写金额',
  hdate: '请选择发生日期',
  payer: '请选择费用承担者',
  uid: '请选择支出人',
}

const readers: FieldReaders<Omit<Expense, 'id' | 'org_id' | 'linktype' | 'linkid' | 'feid'>, [Org, Expense | undefined]> = {
  title: readText,
  amount: readFen,
  hdate: (text) => readDay(text.slice(0, 10)),
  payer: (text) => readInteger(text, { from: 1, to: 3 }) as Expense['payer'],
  rstatus: (text) => readInteger(text, { to: 2 }) as Expense['rstatus'],
  uid: (text, owner, previousExpense) => readColleagueId(owner, text, previousExpense?.uid),
  mark: readText,
}
/** Reads the fields in the request; others keep their value. */
function readExpense(call: Call, previousExpense?: Expense): Partial<Expense> {
  const { data } = call
  for (const [name, message] of Object.entries(requiredFields))
    if (previousExpense ? data[name] === '' : !data[name]?.trim()) refuse(message)
  const matter = readMatterLink(call, previousExpense)
  const owner = ownerOf({ linktype: 1, linkid: 0, org_id: call.org.id, ...previousExpense, ...matter })
  return { ...readFields(readers, data, owner, previousExpense), ...matter }
}

/**
 * The matter that the request links. The user needs the right to add expenses there, and to delete them on the former matter. The expense
 * then belongs to the organisation of the matter.
 */
function readMatterLink(call: Call, previousExpense?: Expense): Partial<Expense> {
  const { linkid, linktype } = call.data
  if (linkid === undefined) return {}
  const type = readInteger(linktype, { from: 1, to: 3 }) as MatterType
  const id = readInteger(linkid)
  if (previousExpense?.linkid === id && (previousExpense.linktype === type || !id)) return {}
  const owner = previousExpense && ownerOf(previousExpense.linkid ? expenseOf(call, 'del') : previousExpense)
  if (!id) return { linktype: type, linkid: 0, ...(owner && { org_id: owner.id }) }
  // An expense of a firm or team can only move within it; an expense from a personal space may join any matter.
  const home = previousExpense?.linkid || owner?.type !== 1 ? owner : undefined
  const opened = home ? matterIn(home, call, type, id) : matterOf(call, type, id)
  opened.rights.need(moneyRight('add', type, 'Expense'))
  return { linktype: type, linkid: opened.matter.id, org_id: opened.home.id }
}

const logExpense = moneyLogger('Expense')

export function createExpense(call: Call) {
  const record = readExpense(call)
  if (!record.linkid && !canOpenList(call, 'expenses')) refuse('无权限操作！')
  const expense = expenses.insert({ org_id: call.org.id, linktype: 1, linkid: 0, rstatus: 0, mark: '', feid: 0, ...record })
  logExpense(call, expense, '添加了支出')
  return withMessage('保存成功', { id: expense.id })
}

export function changeExpense(call: Call) {
  const previousExpense = expenseOf(call, 'edit')
  const changes = readExpense(call, previousExpense)
  const application = requests.get(previousExpense.feid)
  const isRepriced = changes.amount !== undefined && changes.amount !== previousExpense.amount
  if (isRepriced && activeApplicationOf(previousExpense)) refuse(LOCKED_MESSAGE)
  // An expense with an application cannot move to another organisation.
  if (application && !isMoneyOf(orgs.get(application.org_id)!, { ...previousExpense, ...changes })) refuse(LOCKED_MESSAGE)
  expenses.update(previousExpense.id, changes)
  // A list submits an application that was taken back as it is stored.
  if (isRepriced && application?.status === 0) requests.update(application.id, { amount: changes.amount })
  const updatedExpense = expenses.get(previousExpense.id)!
  const isMoved = updatedExpense.linkid !== previousExpense.linkid || updatedExpense.linktype !== previousExpense.linktype
  if (isMoved) logExpense(call, previousExpense, '移出了支出')
  logExpense(call, updatedExpense, isMoved ? '添加了支出' : '修改了支出')
  return withMessage('保存成功')
}

export function removeExpense(call: Call) {
  const expense = expenseOf(call, 'del')
  if (activeApplicationOf(expense)) refuse(LOCKED_MESSAGE)
  lockApplications('id = ?', expense.id)
  expenses.remove({ id: expense.id })
  logExpense(call, expense, '删除了支出')
  return withMessage('删除成功')
}
