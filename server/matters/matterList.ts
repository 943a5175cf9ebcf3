import { caseTypes } from '../../src/domain/matters/caseTypes.ts'
import type { FilterView, Order } from '../../src/domain/matters/fields/filterQuery.ts'
import { matterKinds } from '../../src/domain/matters/matters.ts'
import { caseRequestStates } from '../approvals/caseRequests.ts'
import { filingStateOf } from '../approvals/filings.ts'
import type { Call } from '../call.ts'
import { inYuan, yuan } from '../money/money.ts'
import { orgIdsWithin, orgs, wholeOrgIds } from '../organisation/orgs.ts'
import type { User } from '../people/accounts.ts'
import { type FormFields, readInteger, readRecord } from '../readers.ts'
import { latestRecords } from '../schedule/lists.ts'
import { allOf, type Condition, IN_LIST, likePattern, queryRows, type Table } from '../storage/db.ts'
import { amountRangeFilter, codeFilter, dayRangeFilter, textFilter } from '../storage/filters.ts'
import { queryPage } from '../storage/paging.ts'
import { rightsOn } from './access/door.ts'
import { redactForClients } from './access/redactForClients.ts'
import { mattersInSpace, mattersOfContact, mattersOfWorker } from './access/scope.ts'
import { IS_EFFECTIVE } from './caseParts.ts'
import { staffText } from './handling/staff.ts'
import { type Case, type Client, type Matter, type MatterType, matterTables, type Project, tableNames } from './matters.ts'

type SearchType = 'TEXT' | 'SELECT' | 'MULTI_SELECT' | 'DATERANGE' | 'NUMBER'
interface SearchField<Name = string> {
  field_name: Name
  field_name_text: string
  field_type: SearchType
  options?: { name: string; value: string | number }[]
}
const toOptions = (names: Record<string, string>) => Object.entries(names).map(([value, name]) => ({ name, value }))

const filingStates = { 0: '待提交', 1: '审核中', 2: '已通过', '-1': '不通过' }

/** Columns of the tables, and names for which `filterCondition` has a condition of its own. */
interface FieldNames {
  1: keyof Case | 'firmcase_status' | 'court_name'
  2: keyof Project | 'firmcase_status'
  3: keyof Client
}
const searches: { [K in MatterType]: SearchField<FieldNames[K]>[] } = {
  1: [
    { field_name: 'type', field_name_text: '案件类型', field_type: 'MULTI_SELECT', options: toOptions(caseTypes) },
    { field_name: 'g_status', field_name_text: '案件状态', field_type: 'SELECT', options: toOptions({ 1: '在办', 2: '结案', 3: '归档' }) },
    { field_name: 'firmcase_status', field_name_text: '立案状态', field_type: 'SELECT', options: toOptions(filingStates) },
    { field_name: 'anyou', field_name_text: '案由', field_type: 'TEXT' },
    { field_name: 'pr_time', field_name_text: '委托日期', field_type: 'DATERANGE' },
    { field_name: 'c_amount', field_name_text: '案件标的（元）', field_type: 'NUMBER' },
  ],
  2: [
    { field_name: 'firmcase_status', field_name_text: '立项状态', field_type: 'SELECT', options: toOptions(filingStates) },
    { field_name: 'pr_type_text', field_name_text: '项目类型', field_type: 'TEXT' },
    { field_name: 'end_time', field_name_text: '结束日期', field_type: 'DATERANGE' },
    { field_name: 'funding', field_name_text: '项目经费（元）', field_type: 'NUMBER' },
  ],
  3: [
    {
      field_name: 'degree',
      field_name_text: '重要程度',
      field_type: 'MULTI_SELECT',
      options: toOptions({ 1: '次要', 2: '一般', 3: '重要', 4: '核心' }),
    },
    { field_name: 'industry_text', field_name_text: '所属行业', field_type: 'TEXT' },
    { field_name: 'c_end_time', field_name_text: '合同终止日期', field_type: 'DATERANGE' },
  ],
}
/** Unlike a filter, an order needs a column. */
const orders: { [K in MatterType]: { name: string; value: Exclude<FieldNames[K], 'firmcase_status' | 'court_name'> }[] } = {
  1: [
    { name: '更新时间', value: 'updated_at' },
    { name: '委托日期', value: 'pr_time' },
    { name: '案件标的', value: 'c_amount' },
  ],
  2: [
    { name: '更新时间', value: 'updated_at' },
    { name: '开始时间', value: 'start_time' },
    { name: '结束时间', value: 'end_time' },
  ],
  3: [
    { name: '更新时间', value: 'updated_at' },
    { name: '合同终止日期', value: 'c_end_time' },
  ],
}

// Ids of the views: matters on which the user works, matters on which the user helps, all of the organisation.
const OWN_VIEW = '1'
const HELPED_VIEW = '2'
const ALL_VIEW = '3'
const viewNames: Record<MatterType, [mine: string, helped: string, all: string]> = {
  1: ['我的', '我协办的', '全部案件'],
  2: ['我的', '我协办的', '全部项目'],
  3: ['我的', '我查看的', '全部客户'],
}
const helperRoles: Record<MatterType, number[]> = { 1: [7], 2: [9, 26], 3: [27] }

/** The views of a list, with the fields and orders that each offers. */
export function viewsOf(type: MatterType, { rights }: Call) {
  const [mine, helped, all] = viewNames[type]
  const orderList: Order[] = orders[type].map((order, at) => ({ ...order, checked: at === 0 ? 1 : 0 }))
  const view = (id: string, name: string): FilterView => ({
    id,
    name,
    is_default: id === OWN_VIEW ? 1 : 0,
    searchFields: searches[type].map((field) => ({ ...field, value: '', show: 1 })),
    orderList,
  })
  return [view(OWN_VIEW, mine), view(HELPED_VIEW, helped), ...(rights.may('viewOrgData') ? [view(ALL_VIEW, all)] : [])]
}

/** Clients of the firm see their matters in every space: from a space of their own the request sends `contact_client`. */
const isClientView = (query: FormFields, { rights }: Call) => rights.role === 'client' || query.contact_client === '1'

/** Condition for the matters that this view shows to the user. */
function mattersInView(type: MatterType, query: FormFields, call: Call): Condition {
  const { user, org } = call
  if (isClientView(query, call)) return mattersOfContact(type, user)
  if (query.filter_id === ALL_VIEW) return mattersInSpace(type, call, true)
  return mattersOfWorker(type, user, orgIdsWithin(org), query.filter_id === HELPED_VIEW ? helperRoles[type] : undefined)
}

type FilterField<Name = string> = Pick<SearchField<Name>, 'field_name' | 'field_type'>
/** Additional filters in the lists of clients of the firm. */
const clientSearches: { [K in MatterType]: FilterField<FieldNames[K]>[] } = {
  1: (['court_name', 'process_text', 'anhao'] as const).map((field_name) => ({ field_name, field_type: 'TEXT' })),
  2: [{ field_name: 'pr_status', field_type: 'SELECT' }],
  3: [],
}

function filterCondition(type: MatterType, { field_name, field_type }: FilterField, value: string | undefined): Condition | undefined {
  if (!value) return undefined
  if (field_name === 'firmcase_status')
    return {
      text: 'id IN (SELECT linkid FROM requests WHERE kind = 1 AND linktype = ? AND status = ? AND latest = 1)',
      values: [type, Number(value)],
    }
  // Searches the authorities of all procedures, not only of the latest.
  if (field_name === 'court_name') {
    const there = `SELECT cid FROM case_processes WHERE cid = cases.id AND json_extract(data, '$.unit_name') LIKE ? ESCAPE '\\' AND ${IS_EFFECTIVE}`
    return { text: `EXISTS (${there})`, values: [likePattern(value)] }
  }
  if (field_type === 'TEXT') return textFilter(value, field_name)
  if (field_type === 'SELECT') return { text: `${field_name} = ?`, values: [value] }
  if (field_type === 'MULTI_SELECT') return codeFilter(field_name, value)
  return field_type === 'NUMBER' ? amountRangeFilter(field_name, value) : dayRangeFilter(field_name, value)
}

const actionNames: Record<MatterType, string[]> = {
  1: ['editCase', 'shareCase', 'caseApply', 'closeCase', 'fileCase', 'delCase'],
  2: ['editProject', 'shareCase', 'ProjectApply', 'delProject'],
  3: ['editClient', 'shareCase', 'delClient'],
}
/** Names of the actions that the user may take from the list. `degree` needs no right, but helpers may not set it. */
function allowedActions(type: MatterType, matter: Matter, user: User): string[] {
  const rights = rightsOn(type, matter, user)
  if (!rights || rights.role === 'helper') return []
  // A filing needs an approval flow, and a personal space has none.
  const canBeFiled = orgs.get(matter.org_id)!.type > 1
  return ['degree', ...actionNames[type].filter((name) => rights.may(name) && (canBeFiled || !name.endsWith('Apply')))]
}

/** Fields that the cards of all kinds show. */
function commonFields(type: MatterType, matter: Matter, user: User) {
  const { id } = matter
  return {
    record_list: latestRecords(type, id, user),
    related_worker: staffText(type, id),
    may: allowedActions(type, matter, user),
    ...filingStateOf(type, id),
  }
}
const amountFormat = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2 })
const formatAmount = (fen: number | null) => amountFormat.format(Number(yuan(fen ?? 0)))

const toCard: Record<MatterType, (matter: never) => object> = {
  1: (it: Case) => ({
    type_text: caseTypes[it.type],
    c_amount: formatAmount(it.c_amount),
    ...caseRequestStates(it.id),
  }),
  2: (it: Project) => ({ start_time_text: it.start_time }),
  3: (_: Client) => ({}),
}

/** Limit for a page of cards. Each card needs about ten queries. */
const MAX_CARDS = 100

/** One page of a matter list, filtered and ordered as the filter bar asks. */
export function listMatters(type: MatterType, call: Call) {
  const query = readRecord(call.data.sdata)
  const fields = [...searches[type], ...clientSearches[type]]
  const filters = [...fields.map((field) => filterCondition(type, field, query[field.field_name])), textFilter(query.keyword, 'search')]
  const where = allOf(mattersInView(type, query, call), ...filters)
  const order = orders[type].find(({ value }) => value === query.orderBy)?.value ?? 'updated_at'
  const direction = query.orderDesc === 'false' ? 'ASC' : 'DESC'
  const isWholeOrg = query.filter_id === ALL_VIEW && !filters.some(Boolean)
  return queryPage(
    matterTables[type] as Table<Matter>,
    { ...where, order: `${order} ${direction}, id ${direction}`, readsEveryRow: !isWholeOrg },
    { ...call.data, pageSize: String(Math.min(MAX_CARDS, readInteger(call.data.pageSize, { otherwise: 20 }))) },
    (matter) => {
      const card = { ...inYuan(matter), search: undefined, ...toCard[type](matter as never), ...commonFields(type, matter, call.user) }
      return isClientView(query, call) ? redactForClients({ role: 'client' }, type === 1 ? 'case' : 'project', card) : card
    },
  )
}

/** Matters of the organisation whose names, numbers or parties hold the word. */
export function similarMatters(type: MatterType, { data, org }: Call) {
  if (!data.keyword?.trim()) return []
  const rows = queryRows<{ id: number }>(
    `SELECT id, ${matterKinds[type].nameField} AS name, ${matterKinds[type].codeField}, (SELECT name FROM orgs WHERE id = org_id) AS org_name, created_at
     FROM ${tableNames[type]} WHERE id IN (SELECT id FROM ${tableNames[type]} WHERE org_id ${IN_LIST} AND search LIKE ? ESCAPE '\\' ORDER BY id DESC LIMIT 50)
     ORDER BY id DESC`,
    [JSON.stringify(wholeOrgIds(org)), likePattern(data.keyword)],
  )
  return rows.map((matter) => ({ ...matter, related_workers: staffText(type, matter.id) }))
}
