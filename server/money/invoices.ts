import type { Invoice as InvoiceRow } from '../../src/domain/money/records.ts'
import { type Call, withMessage } from '../call.ts'
import { bindFiles, registerFileAccess } from '../files/access.ts'
import { files, removeFilesOf } from '../files/files.ts'
import { matterOf, type OpenedMatter, registerMatterRecords, rightsOn } from '../matters/access/door.ts'
import { canEditBase } from '../matters/details.ts'
import { checkMatterOfClient, linkedMatters } from '../matters/handling/linkedMatters.ts'
import { matterTables, projects } from '../matters/matters.ts'
import type { User } from '../people/accounts.ts'
import { type FieldReaders, readDay, readFen, readFields, readInteger, readText } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable } from '../storage/db.ts'
import { randomCode } from '../storage/secrets.ts'
import { moneyLogger } from './access.ts'
import { yuanIfAny } from './money.ts'
import { moneyRight } from './scope.ts'

/** An invoice that was made out for a project or a client. */
interface Invoice {
  id: number
  code: string
  linktype: 2 | 3
  linkid: number
  /** The project that it is about, also when it is a client's; 0 for none. */
  pr_id: number
  title: string
  /** The kind of tax: 1 special, 2 ordinary. */
  type: 1 | 2
  date: string
  /** Whole fen; null if none was entered. */
  money: number | null
  apply_uid_text: string
  mark: string
}
export const invoices = defineTable<Invoice>(
  'invoices',
  {
    code: 'text',
    linktype: 'integer',
    linkid: 'integer',
    pr_id: 'integer',
    title: 'text',
    type: 'integer',
    date: 'text',
    money: 'integer',
    apply_uid_text: 'text',
    mark: 'text',
  },
  ['unique code', 'linktype, linkid', 'pr_id'],
)
/** `linktype` of the invoices' files. */
const INVOICE = 6
const openInvoice = registerMatterRecords(invoices, 'linktype', 'linkid', ['casefile', INVOICE])
/** An invoice, if the user may see the invoices of its matter. */
function invoiceOf(call: Call, id?: number) {
  const opened = openInvoice(call, id)
  opened.rights.need(moneyRight('view', opened.type, 'Invioce'))
  return opened
}

const canWriteInvoices = ({ type, rights }: Pick<OpenedMatter, 'type' | 'rights'>) => rights.may(moneyRight('add', type, 'Invioce'))
const rightsOnMatterOf = ({ linktype, linkid }: Invoice, user: User) => rightsOn(linktype, matterTables[linktype].get(linkid)!, user)

registerFileAccess('casefile', INVOICE, (id, user) => {
  const invoice = invoices.get(id)
  const rights = invoice && rightsOnMatterOf(invoice, user)
  if (!rights?.may(moneyRight('view', invoice!.linktype, 'Invioce'))) return undefined
  const may = canWriteInvoices({ type: invoice!.linktype, rights })
  return { add: may, edit: may, del: may }
})

const taxKinds = { 1: '增值税专用', 2: '增值税普通' }

const readers: FieldReaders<Omit<Invoice, 'id' | 'code' | 'linktype' | 'linkid' | 'pr_id'>> = {
  title: readText,
  type: (text) => (text === '2' ? 2 : 1),
  date: readDay,
  money: (text) => (text ? readFen(text) : null),
  apply_uid_text: readText,
  mark: readText,
}

/**
 * The invoices of a client, or those about a project. A client's invoice about the project is listed only if the user may see the client's
 * invoices.
 */
export function matterInvoices(call: Call): { data: InvoiceRow[] } {
  const { pr_id, cl_id } = call.data
  const { type, matter, rights } = matterOf(call, pr_id ? 2 : 3, pr_id || cl_id || '')
  rights.need(moneyRight('view', type, 'Invioce'))
  const allInvoices = invoices.all(type === 2 ? { pr_id: matter.id } : { linktype: 3, linkid: matter.id }, 'ORDER BY id DESC LIMIT 1000')
  const visibleInvoices = allInvoices.filter(
    (it) => it.linktype === type || rightsOnMatterOf(it, call.user)?.may(moneyRight('view', it.linktype, 'Invioce')),
  )
  return {
    data: visibleInvoices.map(({ id, code, title, type, date, money, apply_uid_text }) => ({
      id,
      code,
      title,
      apply_uid_text,
      type_text: taxKinds[type],
      date_text: date,
      money: yuanIfAny(money),
    })),
  }
}

/** The projects of a client, to link one of them. */
export const invoiceChoices = (call: Call) => ({
  project_arr: call.data.cl_id ? linkedMatters({ ...call, data: { cl_id: call.data.cl_id, pageSize: '1000' } }, 2, 'cl_id').data : [],
})

export function invoiceForm(call: Call) {
  const { record } = invoiceOf(call, invoices.find({ code: call.id })?.id ?? 0)
  const { pr_name = '' } = projects.get(record.pr_id) ?? {}
  const file_arr = files.all({ file_type: 'casefile', linktype: INVOICE, linkid: record.id })
  return {
    invoice_arr: {
      ...record,
      money: yuanIfAny(record.money),
      pr_data: { pr_name },
      file_arr: file_arr.map(({ id, file_name, ext, save_path }) => ({ id, file_name, ext, save_path, is_tem_file: 0 })),
    },
    project_arr: record.pr_id ? [{ id: record.pr_id, pr_name }] : [],
  }
}

const attachFiles = ({ user, data }: Call, linkid: number) =>
  bindFiles(user, data.file_tem_ids, { file_type: 'casefile', linktype: INVOICE, linkid })

const logInvoice = moneyLogger('Invioce')

export function createInvoice(call: Call) {
  const { cl_id, pr_id } = call.data
  const isForClient = !!cl_id && cl_id !== '0'
  const opened = isForClient ? matterOf(call, 3, cl_id) : matterOf(call, 2, pr_id || '')
  if (!canWriteInvoices(opened)) refuse('无权限操作！')
  const newInvoice = invoices.insert({
    ...readFields(readers, call.data),
    code: randomCode(),
    linktype: opened.type,
    linkid: opened.matter.id,
    pr_id: isForClient ? checkMatterOfClient(opened, call, 2, readInteger(pr_id)) : opened.matter.id,
  })
  attachFiles(call, newInvoice.id)
  logInvoice(call, newInvoice, '添加了发票')
  return withMessage('保存成功', { id: newInvoice.id })
}

/** The matter and the project of an invoice stay as they are. */
export function changeInvoice(call: Call) {
  const opened = invoiceOf(call)
  if (!canWriteInvoices(opened)) refuse('无权限操作！')
  const { id } = opened.record
  invoices.update(id, readFields(readers, call.data))
  attachFiles(call, id)
  logInvoice(call, invoices.get(id)!, '修改了发票')
  return withMessage('保存成功')
}

export function removeInvoice(call: Call) {
  const opened = invoiceOf(call)
  if (!canEditBase(opened)) refuse('无权限操作！')
  const { id } = opened.record
  removeFilesOf('casefile', INVOICE, 'SELECT ?', [id])
  invoices.remove({ id })
  logInvoice(call, opened.record, '删除了发票')
  return withMessage('删除成功')
}
