import { listedKind, listedKinds, type RequestKind } from '../../src/domain/approvals/kinds.ts'
import { roleName } from '../../src/domain/matters/parties.ts'
import type { Call } from '../call.ts'
import type { Party } from '../matters/caseParts.ts'
import { recordsOfOrgs } from '../money/scope.ts'
import { requestedOrgIds } from '../money/space.ts'
import { mainOrgOf, wholeOrgIds } from '../organisation/orgs.ts'
import { rightsIn } from '../organisation/spaces.ts'
import { type User, users } from '../people/accounts.ts'
import { readInteger, readRecord } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { allOf, type Condition, IN_LIST } from '../storage/db.ts'
import { amountRangeFilter, codeFilter, dayRangeFilter, textFilter } from '../storage/filters.ts'
import { queryPage, toPage } from '../storage/paging.ts'
import { filedParties, filings, toFilingDetails, withParty } from './filings.ts'
import { toRequestDetails } from './forms.ts'
import {
  allowedRequestActions,
  canListAll,
  type Request,
  requestOf,
  requests,
  resultTexts,
  type Step,
  statusTexts,
  steps,
} from './requests.ts'

const inMainOrg = ({ org }: Pick<Call, 'org'>): Condition => ({ text: 'org_id = ?', values: [mainOrgOf(org).id] })
const integerFilter = (column: string, text: string | undefined): Condition | undefined =>
  text ? { text: `${column} = ?`, values: [readInteger(text, { from: -1 })] } : undefined

/** Condition for a kind that the filter names by its position in `listedKinds`, from 1. */
function kindFilter(text: string | undefined): Condition | undefined {
  if (!text) return undefined
  const { kind, linktype } = listedKinds[readInteger(text, { from: 1, to: listedKinds.length }) - 1]!
  return allOf({ text: 'kind = ?', values: [kind] }, linktype && { text: 'linktype = ?', values: [linktype] })
}

const toRequestRow = (request: Request, user: User) => {
  const { id, code, kind, title, status, add_uid, created_at } = request
  const requestSteps = steps.all({ request_id: id })
  const waitingSteps = status === 1 ? requestSteps.filter(({ result }) => result === 1) : []
  // The lists show `updated_at` as the day of the latest decision.
  const updated_at = requestSteps
    .map((step) => step.updated_at)
    .sort()
    .at(-1)
  return {
    id,
    code,
    title,
    status,
    created_at,
    updated_at,
    type: kind,
    type_text: listedKind(request).label,
    status_text: statusTexts[status],
    may_delete: allowedRequestActions(request, user).may_delete,
    add_uid_text: users.get(add_uid)?.real_name ?? '',
    auditors: waitingSteps.map(({ lawyer_id }) => ({
      img_path: users.get(lawyer_id)?.img_path ?? '',
      real_name: users.get(lawyer_id)?.real_name,
    })),
  }
}

/** The user's own requests, or with `firm_approval` everybody's. */
export function listRequests(call: Call) {
  const { data, user, org } = call
  const includeAll = data.firm_approval === '1'
  if (includeAll && !rightsIn(user, mainOrgOf(org)).sees('allApply')) refuse('无权限查看')
  const where = allOf(
    inMainOrg(call),
    includeAll ? undefined : { text: 'add_uid = ?', values: [user.id] },
    kindFilter(data.type),
    integerFilter('status', data.status),
    integerFilter('add_uid', data.add_uid),
    integerFilter('rule_id', data.rule_id),
    textFilter(data.keyword, 'title'),
    dayRangeFilter('substr(created_at, 1, 10)', data.created_at),
  )
  return queryPage(requests, { ...where, order: 'created_at DESC, id DESC' }, data, (request) => toRequestRow(request, user), 10)
}

const toStepRow = (step: Step) => ({
  ...step,
  uid_text: users.get(step.lawyer_id)?.real_name ?? '',
  result_text: resultTexts[step.result],
  created_at: step.updated_at || step.created_at,
})

/** The steps of the request in `linkid`, or one page of the steps that the user was asked to decide. */
export function listSteps(call: Call) {
  const { data, user } = call
  if (data.linkid) {
    const request = requestOf(call, readInteger(data.linktype) as RequestKind, data.linkid)
    // Steps are stored level by level, so they are in the right order already.
    const trail = steps.all({ request_id: request.id })
    return toPage(trail.map(toStepRow), trail.length, data)
  }
  const requestCondition = allOf(
    inMainOrg(call),
    kindFilter(data.type),
    integerFilter('add_uid', data.add_uid),
    integerFilter('rule_id', data.rule_id),
    textFilter(data.keyword, 'title'),
    dayRangeFilter('substr(created_at, 1, 10)', data.created_at),
  )
  const { text, values } = allOf({ text: 'lawyer_id = ?', values: [user.id] }, integerFilter('result', data.status), {
    text: `request_id IN (SELECT id FROM requests WHERE ${requestCondition.text})`,
    values: requestCondition.values,
  })
  return queryPage(
    steps,
    { text, values, order: 'created_at DESC, id DESC', readsEveryRow: true },
    data,
    (step) => {
      const { id: _id, status: _status, ...request } = toRequestRow(requests.get(step.request_id)!, user)
      return { ...request, id: step.id, result: step.result, result_text: resultTexts[step.result], updated_at: step.updated_at }
    },
    10,
  )
}

/** One page of the requests of one kind about money: the user's own, or all if the user may list them. */
export const listMoneyRequests = (kind: 3 | 4 | 5) => (call: Call) => {
  const { data, user } = call
  const canSeeAll = canListAll({ kind, linktype: 0, org_id: mainOrgOf(call.org).id }, user)
  const formFilter = (name: string) => (data[name] ? { text: `json_extract(form, '$.${name}') = ?`, values: [data[name]] } : undefined)
  const where = allOf(
    inMainOrg(call),
    { text: 'kind = ?', values: [kind] },
    canSeeAll ? undefined : { text: 'add_uid = ?', values: [user.id] },
    integerFilter('add_uid', data.add_uid ?? data.uid),
    integerFilter('status', data.status),
    filingTypeFilter(data.linktype),
    textFilter(data.title, 'title'),
    textFilter(data.keyword, 'title'),
    amountRangeFilter('amount', data.amount),
    dayRangeFilter('substr(created_at, 1, 10)', data.created_at),
    dayRangeFilter("json_extract(form, '$.paydate')", data.paydate),
    ...['title_type', 'bill_type', 'type', 'electronic_type'].map(formFilter),
  )
  return queryPage(requests, { ...where, order: 'created_at DESC, id DESC' }, data, toRequestDetails, 10)
}
function filingTypeFilter(linktype: string | undefined): Condition | undefined {
  if (!linktype) return undefined
  if (linktype === '0') return { text: 'filing_id = 0', values: [] }
  return { text: 'filing_id IN (SELECT id FROM requests WHERE kind = 1 AND linktype = ?)', values: [readInteger(linktype)] }
}

/** Condition for filings whose matter the chosen departments keep; undefined if none are chosen, for the whole organisation. */
function inRequestedOrgs(call: Call): Condition | undefined {
  const allOrgIds = wholeOrgIds(call.org)
  const orgIds = requestedOrgIds(call, allOrgIds)
  return orgIds.length < allOrgIds.length ? recordsOfOrgs(orgIds) : undefined
}

const toFilingRow = (filing: Request) => ({
  ...toFilingDetails(filing),
  contract_amount: filing.form.contract_amount,
  assit_text: filing.form.assit,
})

/** One page of filings with all filters. Without `page`, a plain list of the passed filings of `add_uid`, for forms. */
export function listFilings(call: Call) {
  const { data, user, org } = call
  const org_id = mainOrgOf(org).id
  const kinds = [1, 2] as const
  const visibleTypes = kinds.filter((linktype) => canListAll({ kind: 1, linktype, org_id }, user))
  if (!data.page && data.add_uid !== undefined) {
    const add_uid = readInteger(data.add_uid)
    if (add_uid !== user.id && visibleTypes.length < 2) return []
    return filings
      .all({ org_id, add_uid, status: readInteger(data.status, { from: -1, to: 2, otherwise: 2 }) as 2 }, 'ORDER BY id DESC LIMIT 500')
      .map(toFilingRow)
  }
  const { keyword = data.keyword } = readRecord(data.sdata)
  const where = allOf(
    inMainOrg(call),
    inRequestedOrgs(call),
    { text: 'kind = 1', values: [] },
    { text: `(add_uid = ? OR linktype ${IN_LIST})`, values: [user.id, JSON.stringify(visibleTypes)] },
    integerFilter('linktype', data.linktype),
    integerFilter('add_uid', data.add_uid),
    integerFilter('status', data.status),
    integerFilter('is_lock', data.is_lock),
    integerFilter('rule_id', data.rule_id),
    data.type ? { text: "json_extract(form, '$.type') = ?", values: [data.type] } : undefined,
    textFilter(data.type_text, "json_extract(form, '$.type')"),
    textFilter(data.case_name, 'title'),
    textFilter(data.anhao, 'firm_anhao'),
    textFilter(keyword, 'title', 'firm_anhao'),
    data.privyc_name?.trim() ? withParty(data.privyc_name) : undefined,
    dayRangeFilter('substr(wa_time, 1, 10)', data.created_at),
    dayRangeFilter('la_time', data.la_time),
  )
  return queryPage(requests, { ...where, order: 'wa_time DESC, id DESC' }, data, toFilingRow)
}

/** One page of the parties in filings: in all filings if the user may list them, else in the user's own. */
export function listParties(call: Call) {
  const { data, user, org } = call
  const canSeeAll = rightsIn(user, mainOrgOf(org)).sees('contractClientAll')
  const filingCondition = allOf(
    inMainOrg(call),
    inRequestedOrgs(call),
    { text: 'kind = 1', values: [] },
    canSeeAll ? undefined : { text: 'add_uid = ?', values: [user.id] },
    integerFilter('add_uid', data.add_uid),
    integerFilter('status', data.status),
    textFilter(data.case_name, 'title'),
    textFilter(data.anhao, 'firm_anhao'),
  )
  const where = allOf(
    { text: `cid IN (SELECT id FROM requests WHERE ${filingCondition.text})`, values: filingCondition.values },
    codeFilter('type', data.type),
    textFilter(data.privyc_name, 'name'),
    textFilter(data.keyword, 'name', 'phone'),
  )
  return queryPage(filedParties, { ...where, order: 'cid DESC, id' }, data, toPartyRow, 10)
}
function toPartyRow({ id, name, dsr_type, c_type, type, phone, cid }: Party) {
  const { form, status, title } = filings.get(cid)!
  return {
    id,
    name,
    type,
    phone,
    status,
    status_text: statusTexts[status],
    case_name: title,
    anyou: form.anyou,
    contract_amount: form.contract_amount,
    host: form.host ?? '',
    // The form of a filing says "无" if nobody assists.
    assit: form.assit === '无' ? '' : (form.assit ?? ''),
    dsr_type_text: dsr_type === 2 ? '单位' : '个人',
    c_type_text: roleName(c_type),
  }
}
