import { type Filing, filings } from '../approvals/filings.ts'
import { canReadRequest } from '../approvals/requests.ts'
import { type Call, withMessage } from '../call.ts'
import { matterOf, rightsOn } from '../matters/access/door.ts'
import { type MatterType, matterTables } from '../matters/matters.ts'
import { wholeOrgIds } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { type FieldReaders, type FormFields, readDay, readFen, readFields, readInteger, readText } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { allOf, inOrgs, oneOf, run } from '../storage/db.ts'
import { amountRangeFilter, codeFilter, dayRangeFilter, textFilter } from '../storage/filters.ts'
import { queryEndlessPage } from '../storage/paging.ts'
import { now } from '../time.ts'
import { moneyLogger, needOwnMoney, TAKEN_MESSAGE } from './access.ts'
import { applicationStates, instalmentOf } from './instalments.ts'
import { yuan } from './money.ts'
import { arrivals, type Payment, type ReceiptApplication, receiptApplications, removeReceiptApplication } from './receipts.ts'
import { type Instalment, instalments, type Receivable, receivables } from './receivables.ts'
import { needRelatedContract } from './scope.ts'
import { handledBy } from './space.ts'

const PASSED = 2

const readers: FieldReaders<Payment> = {
  amount: readFen,
  sk_date: readDay,
  charge_type: readText,
  check_no: readText,
  currency: readText,
  payer: readText,
  to_payer: readText,
  mark: readText,
}
/** Reads the payment's fields in a request; others are left out. */
export const readPayment = (data: FormFields) => readFields(readers, data)

/** Users who may see one of these pages see the applications of all colleagues. */
export const canSeeAllApplications = ({ rights }: Pick<Call, 'rights'>) => rights.sees('receiptsAllapply') || rights.sees('receiptsFirm')
const canOpenApplications = (call: Pick<Call, 'rights'>) => canSeeAllApplications(call) || call.rights.sees('receiptsMyapply')

/** An application of the organisation: the user's own, or any with `canSeeAllApplications`. */
function applicationOf(call: Call): ReceiptApplication {
  const application = receiptApplications.get(call.id)
  const isOpen =
    application &&
    canOpenApplications(call) &&
    wholeOrgIds(call.org).includes(application.org_id) &&
    (canSeeAllApplications(call) || application.uid === call.user.id)
  return isOpen ? application : refuse('申请不存在或无权限查看')
}

function toRow({ org_id: _org, ...application }: ReceiptApplication) {
  const filing = application.linkid ? filings.get(application.linkid) : undefined
  return {
    ...application,
    amount: yuan(application.amount),
    status_text: applicationStates[application.status],
    case_name: filing?.title ?? '',
    firm_anhao: filing?.firm_anhao ?? '',
    uid_text: users.get(application.uid)?.real_name ?? '',
  }
}

export function listApplications(call: Call) {
  const { data, user } = call
  if (!canOpenApplications(call)) refuse('抱歉，无权限查看')
  const ofHandledMatters = handledBy(user.id)
  const ownOrHandled = oneOf(
    { text: 'uid = ?', values: [user.id] },
    {
      text: `EXISTS (SELECT 1 FROM requests WHERE id = receipt_applications.linkid AND ${ofHandledMatters.text})`,
      values: ofHandledMatters.values,
    },
  )
  const where = allOf(
    inOrgs(wholeOrgIds(call.org)),
    canSeeAllApplications(call) ? undefined : ownOrHandled,
    codeFilter('uid', data.uid),
    codeFilter('status', data.status),
    codeFilter('linktype', data.linktype),
    textFilter(data.title, 'title'),
    textFilter(data.keyword, 'title', 'payer', 'to_payer', 'mark'),
    amountRangeFilter('amount', data.amount),
    dayRangeFilter('sk_date', data.sk_date),
  )
  return queryEndlessPage(receiptApplications, { ...where, order: 'id DESC' }, data, toRow)
}

const passedFilingOf = (linktype: MatterType, linkid: number) => filings.find({ linktype, linkid, latest: 1, status: PASSED })
const toFilingChoice = ({ id, linktype, title }: Filing) => ({ id, linktype, case_name: title })

/**
 * Filings that a payment can link: the passed filing of the matter in `linkid`, for a client those of its matters; without `linkid` the
 * user's own.
 */
export function applicationForm(call: Call) {
  const { data, user, org } = call
  if (!data.linkid) {
    const ownFilings = filings.all({ org_id: wholeOrgIds(org)[0]!, add_uid: user.id, status: PASSED }, 'ORDER BY id DESC LIMIT 500')
    return { link_arr: ownFilings.map(toFilingChoice) }
  }
  const { type, matter } = matterOf(call, readInteger(data.linktype, { from: 1, to: 3, otherwise: 3 }) as MatterType, data.linkid)
  const filing = type === 3 ? undefined : passedFilingOf(type, matter.id)
  return { link_arr: (type === 3 ? filingsOfClient(call, matter.id) : filing ? [filing] : []).map(toFilingChoice) }
}

function filingsOfClient({ user }: Call, cl_id: number): Filing[] {
  const projects = matterTables[2].all({ cl_id })
  const cases = [...matterTables[1].all({ cl_id }), ...projects.flatMap(({ id }) => matterTables[1].all({ link_pr: id }))]
  const matters = [...cases.map((matter) => ({ type: 1 as const, matter })), ...projects.map((matter) => ({ type: 2 as const, matter }))]
  const passedFilings = matters.flatMap(({ type, matter }) => (rightsOn(type, matter, user) ? (passedFilingOf(type, matter.id) ?? []) : []))
  return [...new Map(passedFilings.map((filing) => [filing.id, filing])).values()]
}

/** The filing that an application names, if it has passed here and the user may read it. */
function readFilingLink({ data, user, org }: Call): Pick<ReceiptApplication, 'linktype' | 'linkid'> {
  const linktype = readInteger(data.linktype, { to: 2 }) as 0 | 1 | 2
  if (!linktype) return { linktype, linkid: 0 }
  if (!readInteger(data.linkid)) refuse('请选择关联')
  const filing = filings.get(data.linkid!)
  const isOpen = filing && wholeOrgIds(org).includes(filing.org_id) && canReadRequest(filing, user)
  return isOpen && filing.linktype === linktype && filing.status === PASSED
    ? { linktype, linkid: filing.id }
    : refuse('申请不存在或无权限查看')
}

/** Stores an application and reserves the instalments that it covers. They must belong to the organisation that confirms the receipt. */
export function addReceiptApplication(
  { user, org }: Pick<Call, 'user' | 'org'>,
  record: Partial<ReceiptApplication>,
  coveredInstalments: { instalment: Instalment; receivable: Receivable }[],
): ReceiptApplication {
  for (const { receivable } of coveredInstalments) needOwnMoney(org, receivable)
  if (coveredInstalments.some(({ instalment }) => instalment.frid)) refuse(TAKEN_MESSAGE)
  const application = receiptApplications.insert({ ...record, org_id: org.id, uid: user.id, status: 0, created_at: now() })
  for (const { instalment } of coveredInstalments) run('UPDATE instalments SET frid = ? WHERE id = ?', [application.id, instalment.id])
  return application
}

/** The filing of an instalment's matter, if the firm has taken it on. */
export function filingOfMatter(linktype: MatterType, linkid: number): Pick<ReceiptApplication, 'linktype' | 'linkid'> {
  const filing = linktype === 3 ? undefined : passedFilingOf(linktype, linkid)
  return filing ? { linktype: linktype as 1 | 2, linkid: filing.id } : { linktype: 0, linkid: 0 }
}

export function createApplication(call: Call) {
  const { data } = call
  if (!canOpenApplications(call)) refuse('无权限操作！')
  if (!data.title?.trim()) refuse('款项名称不能为空')
  if (!data.amount) refuse('收款金额不能为空')
  if (!data.sk_date) refuse('收款日期不能为空')
  const coveredInstalment = readInteger(data.receiverecord_id) ? instalmentOf(call, 'view', data.receiverecord_id) : undefined
  const link = readFilingLink(call)
  if (coveredInstalment) needRelatedContract(coveredInstalment.receivable, filings.get(link.linkid ?? 0))
  const { id } = addReceiptApplication(
    call,
    { ...readPayment(data), title: data.title, ...link },
    coveredInstalment ? [coveredInstalment] : [],
  )
  if (coveredInstalment) moneyLogger('Receive')(call, { ...coveredInstalment.receivable, title: data.title }, '申请了收款')
  return withMessage('申请已提交', { id })
}

/** Confirms an application: the instalments that it covers become received. */
export function confirmReceipt({ id, amount, sk_date }: ReceiptApplication) {
  receiptApplications.update(id, { status: 1 })
  run('UPDATE instalments SET status = 2, date_r = ? WHERE frid = ?', [sk_date, id])
  // A claimed arrival may cover several instalments, so each keeps its own amount.
  if (!arrivals.find({ frid: id })) run('UPDATE instalments SET amount = ? WHERE frid = ?', [amount, id])
}

const logApplication = (call: Call, { id }: ReceiptApplication, action: string) => {
  const receivableIds = new Set(instalments.all({ frid: id }).map(({ receivable_id }) => receivable_id))
  for (const receivableId of receivableIds) moneyLogger('Receive')(call, receivables.get(receivableId)!, action)
}

/** Deletes an application, or takes a claim back. */
export function withdrawApplication(call: Call, application: ReceiptApplication) {
  logApplication(call, application, application.status ? '撤销了已确认的收款' : '撤销了收款申请')
  removeReceiptApplication(application.id)
}

export function confirmApplication(call: Call) {
  const application = applicationOf(call)
  call.rights.need('confirmFirmreciept')
  if (call.data.status !== '1' || application.status) refuse('该申请已处理')
  confirmReceipt(application)
  logApplication(call, application, '确认了收款')
  return withMessage('已确认到账')
}

export function removeApplication(call: Call) {
  const application = applicationOf(call)
  call.rights.need('delFirmreciept')
  if (application.status && !canSeeAllApplications(call)) refuse('经确认收款的数据，请在全部申请中删除')
  withdrawApplication(call, application)
  return withMessage('删除成功')
}
