import { api, type Envelope, type ListPage } from '@/api'
import { type MatterType, matterKinds } from '@/domain/matters/matters'
import type { ProjectInfo } from '@/domain/matters/records'
import { type SharedReceivable, type ShareRow, shareRows } from '@/domain/money/distributions'
import type { Expense, Invoice, Receivable } from '@/domain/money/records'
import type { Matter } from '../matter'

interface RowTypes {
  expense: Expense
  receivable: Receivable
  invoice: Invoice
  distribution: ShareRow
}
export type MoneyName = keyof RowTypes

interface MoneyList<Row> {
  load: (matter: Matter) => Promise<Envelope<Row[]>>
  /** The page with the form for a new record, and its query. */
  page: string
  query: (matter: Matter) => Record<string, unknown>
}

const firstPage = { page: 1, pageSize: 50 }
const linkOf = ({ type, id }: Matter) => ({ linkid: id, linktype: type })
const nameOf = ({ type, record }: Matter) => record.value[matterKinds[type].nameField]
/** The part of the query that all forms for new records need. */
const commonQueryOf = (matter: Matter) => ({ ...linkOf(matter), link_name: nameOf(matter), org_id: matter.record.value.org_id })

const marks: Record<number, string> = { 1: '案', 2: '项', 3: '客' }
/** The mark of a row's matter. Projects and clients also list the money of matters that belong to them. */
export const markOf = (type: MatterType, linktype: number) => (type === 1 ? undefined : marks[linktype])

/** The `editAuth` field that some pages expect in their query. Only cases have `edit_auth`; for all others it is 1. */
export const editAuthOf = ({ type, record }: Matter) => (type === 1 && !record.value.edit_auth ? 0 : 1)

async function fetchRows<T, Row = T>(request: Promise<Envelope<{ data: T[] }>>, toRows = (rows: T[]) => rows as unknown as Row[]) {
  const answer = await request
  return { ...answer, data: answer.code === 0 ? toRows(answer.data.data) : [] }
}

export const moneyLists: { [N in MoneyName]: MoneyList<RowTypes[N]> } = {
  expense: {
    load: (matter) => fetchRows(api.expense.list<ListPage<Expense>>({ ...linkOf(matter), ...firstPage, isdetail: true })),
    page: 'packageFinance/expense/child/expense-edit/index',
    query: (matter) => ({ ...commonQueryOf(matter), editAuth: editAuthOf(matter) }),
  },
  receivable: {
    load: (matter) => fetchRows(api.receivables.list<ListPage<Receivable>>({ ...linkOf(matter), ...firstPage, isdetail: true })),
    page: 'packageFinance/receipts/child/receivable-edit/index',
    query: commonQueryOf,
  },
  invoice: {
    load: ({ type, id }) => fetchRows(api.invoice.list<{ data: Invoice[] }>(type === 2 ? { pr_id: id } : { cl_id: id })),
    page: 'packageHome/pages/child/invoice/add',
    query: ({ type, id, record }) =>
      type === 2 ? { pr_id: id, pr_name: (record.value as ProjectInfo).pr_name, type } : { cl_id: id, type },
  },
  distribution: {
    load: (matter) => {
      // The keyword alone would also find other matters of this name.
      const query = { link_keyword: nameOf(matter), link_type: matter.record.value.res_type, linkid: matter.id, ...firstPage }
      return fetchRows(api.distribution.list<ListPage<SharedReceivable>>(query), shareRows)
    },
    page: 'packageFinance/distribution/child/distribution-edit/index',
    query: (matter) => ({ ...commonQueryOf(matter), editAuth: editAuthOf(matter), source: matterKinds[matter.type].name }),
  },
}
