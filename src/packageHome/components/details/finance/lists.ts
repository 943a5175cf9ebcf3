import { api, type Envelope, type ListPage } from '@/api'
import { type MatterType, matterKinds } from '@/domain/matters/matters'
import type { ProjectInfo } from '@/domain/matters/records'
import { type SharedReceivable, type ShareRow, shareRows } from '@/domain/money/distributions'
import type { Expense, Invoice, Receivable } from '@/domain/money/records'
import type { Matter } from '../matter'

interface Rows {
  expense: Expense
  receivable: Receivable
  invoice: Invoice
  distribution: ShareRow
}
export type MoneyName = keyof Rows

interface MoneyList<Row> {
  load: (matter: Matter) => Promise<Envelope<Row[]>>
  /** The page with the form for a new record, and its query. */
  page: string
  query: (matter: Matter) => Record<string, unknown>
}

const first = { page: 1, pageSize: 50 }
const linkOf = ({ type, id }: Matter) => ({ linkid: id, linktype: type })
const nameOf = ({ type, record }: Matter) => record.value[matterKinds[type].nameField]
/** The part of the query that all forms for new records need. */
const beginningOf = (matter: Matter) => ({ ...linkOf(matter), link_name: nameOf(matter), org_id: matter.record.value.org_id })

const marks: Record<number, string> = { 1: '案', 2: '项', 3: '客' }
/** The mark of a row's matter. Projects and clients also list the money of matters that belong to them. */
export const markOf = (type: MatterType, linktype: number) => (type === 1 ? undefined : marks[linktype])

/** The `editAuth` that some pages expect. Only cases have `edit_auth`; for all others it is 1. */
export const editAuth = ({ type, record }: Matter) => (type === 1 && !record.value.edit_auth ? 0 : 1)

async function answerOfRows<T, Row = T>(asked: Promise<Envelope<{ data: T[] }>>, read = (rows: T[]) => rows as unknown as Row[]) {
  const answer = await asked
  return { ...answer, data: answer.code === 0 ? read(answer.data.data) : [] }
}

export const moneyLists: { [N in MoneyName]: MoneyList<Rows[N]> } = {
  expense: {
    load: (matter) => answerOfRows(api.expense.list<ListPage<Expense>>({ ...linkOf(matter), ...first, isdetail: true })),
    page: 'packageFinance/expense/child/expense-edit/index',
    query: (matter) => ({ ...beginningOf(matter), editAuth: editAuth(matter) }),
  },
  receivable: {
    load: (matter) => answerOfRows(api.receivables.list<ListPage<Receivable>>({ ...linkOf(matter), ...first, isdetail: true })),
    page: 'packageFinance/receipts/child/receivable-edit/index',
    query: beginningOf,
  },
  invoice: {
    load: ({ type, id }) => answerOfRows(api.invoice.list<{ data: Invoice[] }>(type === 2 ? { pr_id: id } : { cl_id: id })),
    page: 'packageHome/pages/child/invoice/add',
    query: ({ type, id, record }) =>
      type === 2 ? { pr_id: id, pr_name: (record.value as ProjectInfo).pr_name, type } : { cl_id: id, type },
  },
  distribution: {
    load: (matter) => {
      // The keyword alone would also find other matters of this name.
      const asked = { link_keyword: nameOf(matter), link_type: matter.record.value.res_type, linkid: matter.id, ...first }
      return answerOfRows(api.distribution.list<ListPage<SharedReceivable>>(asked), shareRows)
    },
    page: 'packageFinance/distribution/child/distribution-edit/index',
    query: (matter) => ({ ...beginningOf(matter), editAuth: editAuth(matter), source: matterKinds[matter.type].name }),
  },
}
