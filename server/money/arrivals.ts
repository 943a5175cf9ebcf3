import type { Arrival as ArrivalRow } from '../../src/domain/money/records.ts'
import { type Call, withMessage } from '../call.ts'
import { bindFiles, registerFileAccess } from '../files/access.ts'
import { files, removeFilesOf } from '../files/files.ts'
import { orgRecord } from '../matters/access/door.ts'
import { orgs, wholeOrgIds } from '../organisation/orgs.ts'
import type { Rights } from '../organisation/rights.ts'
import { rightsIn } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { readIds } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { allOf, inOrgs } from '../storage/db.ts'
import { amountRangeFilter, codeFilter, textFilter } from '../storage/filters.ts'
import { queryEndlessPage } from '../storage/paging.ts'
import { moneyLogger, TAKEN_MESSAGE } from './access.ts'
import { addReceiptApplication, canSeeAllApplications, filingOfMatter, readPayment, withdrawApplication } from './applications.ts'
import { instalmentOf } from './instalments.ts'
import { yuan } from './money.ts'
import { type Arrival, arrivals, receiptApplications } from './receipts.ts'
import { instalments } from './receivables.ts'

/** `linktype` of the arrivals' files. */
const ARRIVAL = 7
const canSeeArrivals = (rights: Rights) => rights.sees('receiptsUnclaimed') || rights.sees('receiptsClaimed')

registerFileAccess('firmfile', ARRIVAL, (id, user) => {
  const arrival = arrivals.get(id)
  const rights = arrival && rightsIn(user, orgs.get(arrival.org_id)!)
  if (!rights || !canSeeArrivals(rights)) return undefined
  const may = rights.may('editClaimed') && !arrival.frid
  return { add: may, edit: may, del: may }
})

/** 1 waits to be claimed, 2 claimed, 3 confirmed. */
const STATE = 'CASE WHEN frid = 0 THEN 1 ELSE 2 + (SELECT status FROM receipt_applications WHERE id = frid) END'
const states = { 1: '待认领', 2: '待审核', 3: '审核通过' }

function toRow({ org_id: _org, frid, ...arrival }: Arrival): ArrivalRow {
  const claim = frid ? receiptApplications.get(frid) : undefined
  const coveredInstalments = frid ? instalments.all({ frid }) : []
  const status = claim ? ((2 + claim.status) as 2 | 3) : 1
  return {
    ...arrival,
    amount: yuan(arrival.amount),
    status,
    status_text: states[status],
    receive_record_ids: coveredInstalments.map(({ id }) => id).join(),
    confirm_uid: claim?.uid ?? 0,
    confirm_uid_text: claim ? (users.get(claim.uid)?.real_name ?? '') : '',
    confirm_time: claim?.created_at ?? '',
    file_info: files
      .all({ file_type: 'firmfile', linktype: ARRIVAL, linkid: arrival.id })
      .map(({ id, file_name, ext, save_path, linkid }) => ({ file_id: id, file_name, ext, save_path, linkid })),
  }
}

/** An arrival of the firm, if the user may open one of the pages that list them. The same right allows claiming it. */
function arrivalOf(call: Call): Arrival {
  if (!canSeeArrivals(call.rights)) refuse('抱歉，无权限查看')
  return orgRecord(arrivals, call, call.data.id ?? '')
}

export function listArrivals(call: Call) {
  const { data, org, rights } = call
  if (!canSeeArrivals(rights)) refuse('抱歉，无权限查看')
  const claimerFilter = codeFilter('uid', data.confirm_uid)
  const where = allOf(
    inOrgs(wholeOrgIds(org)),
    codeFilter(STATE, data.status),
    claimerFilter && { text: `frid IN (SELECT id FROM receipt_applications WHERE ${claimerFilter.text})`, values: claimerFilter.values },
    ...['payer', 'charge_type', 'to_payer', 'currency', 'check_no'].map((column) => textFilter(data[column], column)),
    textFilter(data.keyword, 'payer', 'to_payer', 'check_no', 'mark'),
    amountRangeFilter('amount', data.amount),
  )
  return queryEndlessPage(arrivals, { ...where, order: 'id DESC' }, data, toRow)
}

export const arrivalDetail = (call: Call) => toRow(arrivalOf(call))

const requiredFields = { amount: '请输入收款金额', sk_date: '请输入收款日期', charge_type: '请选择收款方式', payer: '请输入支付方' }

/** Claims an arrival with an application that covers the chosen instalments. */
function claimArrival(call: Call, arrival: Arrival, mustMatch: boolean) {
  const coveredInstalments = readIds(call.data.receive_record_ids).map((id) => instalmentOf(call, 'view', id))
  const [first] = coveredInstalments
  if (mustMatch && coveredInstalments.reduce((sum, { instalment }) => sum + instalment.amount, 0) !== arrival.amount)
    refuse('待认领款项金额和关联收款金额对不上')
  const { id, org_id: _org, frid: _none, ...payment } = arrival
  const link = first && filingOfMatter(first.receivable.linktype, first.receivable.linkid)
  const application = addReceiptApplication(
    call,
    { ...payment, title: first?.receivable.title ?? arrival.payer, linktype: 0, linkid: 0, ...link },
    coveredInstalments,
  )
  arrivals.update(id, { frid: application.id })
  if (first) moneyLogger('Receive')(call, first.receivable, '认领了收款')
}

export function createArrival(call: Call) {
  const { data, user, org, rights } = call
  rights.need('addCliamed')
  for (const [name, message] of Object.entries(requiredFields)) if (!data[name]?.trim()) refuse(message)
  const arrival = arrivals.insert({
    check_no: '',
    currency: '',
    to_payer: '',
    mark: '',
    ...readPayment(data),
    org_id: org.pid || org.id,
    frid: 0,
  })
  bindFiles(user, data.file_ids, { file_type: 'firmfile', linktype: ARRIVAL, linkid: arrival.id })
  if (data.status === '2') claimArrival(call, arrival, false)
  return withMessage('保存成功', { id: arrival.id })
}

/** Changes an arrival, claims it, or with `status` 1 alone takes its claim back. */
export function changeArrival(call: Call) {
  const { data, rights, user } = call
  const arrival = arrivalOf(call)
  if (data.status === '1' && Object.keys(data).length === 2) {
    rights.need('cancelClaimed')
    const claim = receiptApplications.get(arrival.frid)
    if (claim && claim.uid !== user.id && !canSeeAllApplications(call)) refuse('只能取消本人的认领')
    if (claim?.status) refuse('该认领已审核通过，不能取消')
    if (claim) withdrawApplication(call, claim)
    return withMessage('已取消认领')
  }
  if (arrival.frid) refuse(TAKEN_MESSAGE)
  if (data.status === '2') {
    claimArrival(call, arrival, true)
    return withMessage('认领成功')
  }
  rights.need('editClaimed')
  for (const [name, message] of Object.entries(requiredFields)) if (data[name] === '') refuse(message)
  arrivals.update(arrival.id, readPayment(data))
  return withMessage('保存成功')
}

export function removeArrival(call: Call) {
  const { id, frid } = arrivalOf(call)
  call.rights.need('delClaimed')
  if (frid) refuse(TAKEN_MESSAGE)
  removeFilesOf('firmfile', ARRIVAL, 'SELECT ?', [id])
  arrivals.remove({ id })
  return withMessage('删除成功')
}
