/** A firm may want to approve the closing and the archiving of its cases. These gates say what stops such a request. */
export type CaseRequest = 'done' | 'archive'

/** 0 a draft, 1 under review, 2 passed, -1 refused. */
export type ApprovalStatus = 0 | 1 | 2 | -1
/** The fields of a closing (day, result) and of an archiving (day, place of the file). */
interface Outcome {
  j_time?: string | null
  ja_status_text?: string | null
  g_time?: string | null
  g_address?: string | null
}
interface LatestRequest extends Outcome {
  status: ApprovalStatus
  status_text: string
}

interface LatestRequests {
  pending_done_apply?: LatestRequest | null
  pending_archive_apply?: LatestRequest | null
}
export interface ListedCase extends LatestRequests {
  firmcase_status?: ApprovalStatus | null
  has_pending_done_approval?: boolean | 0 | 1
  has_pending_archive_approval?: boolean | 0 | 1
}
export interface OpenCase extends LatestRequests, Outcome {
  firmcase_info?: { status: ApprovalStatus } | null
}

const requestNames = { done: '结案', archive: '归档' }
/** The page of each request. It closes or archives the case at once if the firm needs no approval. */
export const requestPages = { done: 'packageFirm/detail-edit/case-done-edit', archive: 'packageFirm/detail-edit/case-archive-edit' }
const NOT_FILED_MESSAGE = '暂无法操作，原因：该案件尚未成功立案，请先进行立案操作~'
const latestRequestMessage = (request: CaseRequest, { status_text }: LatestRequest) =>
  `该案件已有${requestNames[request]}审批申请，当前审核状态：${status_text ?? ''}`

/** Why a request cannot start. `dialog`: shown until the user confirms it, not as a toast. */
export interface RequestBlock {
  text: string
  dialog: boolean
}

// The two gates differ on purpose: from the list a draft can be taken up again,
// while the case's own page shows the latest request and stops at any.

export function findBlockInList(row: ListedCase, request: CaseRequest): RequestBlock | undefined {
  if (row.firmcase_status !== 2) return { text: NOT_FILED_MESSAGE, dialog: true }
  if (row[`has_pending_${request}_approval`]) return { text: `该案件已有进行中的${requestNames[request]}审批申请`, dialog: false }
  const latestRequest = row[`pending_${request}_apply`]
  if (latestRequest?.status === -1 || latestRequest?.status === 2)
    return { text: `${latestRequestMessage(request, latestRequest)}。`, dialog: false }
  return undefined
}

export function findBlockOnCasePage(record: OpenCase, request: CaseRequest): RequestBlock | undefined {
  if (record.firmcase_info?.status !== 2) return { text: NOT_FILED_MESSAGE, dialog: true }
  const latestRequest = record[`pending_${request}_apply`]
  return latestRequest?.status === undefined ? undefined : { text: latestRequestMessage(request, latestRequest), dialog: true }
}

const outcomeFields = { done: ['j_time', 'ja_status_text'], archive: ['g_time', 'g_address'] } as const

interface RequestState {
  text: string
  colour?: 'green' | 'amber' | 'red'
}
const requestStates: Partial<Record<ApprovalStatus, RequestState>> = {
  0: { text: '待提交' },
  1: { text: '审核中', colour: 'amber' },
  '-1': { text: '上次申请未通过', colour: 'red' },
}

/** The state of a closing or an archiving. `needsApproval`: the firm wants to approve it. */
export function describeCaseRequest(record: OpenCase, request: CaseRequest, needsApproval: boolean) {
  const requestName = requestNames[request]
  const latestRequest = record[`pending_${request}_apply`]
  const [day, outcome] = outcomeFields[request]
  const isFinished = Boolean(record[day])
  const isUnderReview = latestRequest?.status === 1
  const readOutcome = (field: keyof Outcome) =>
    (needsApproval && isUnderReview ? latestRequest[field] : record[field] || latestRequest?.[field]) || ''

  const openState = { text: needsApproval ? `未${requestName}（开启${requestName}审批，${requestName}需提交申请）` : '' }
  const state: RequestState = isFinished
    ? { text: `已${requestName}`, colour: 'green' }
    : ((latestRequest && requestStates[latestRequest.status]) ?? openState)
  return {
    day: readOutcome(day),
    /** How the case ended, or where its file lies. */
    outcome: readOutcome(outcome),
    state,
    /** The label of its button. With `needsApproval` it is undefined during a review and once the case is closed or archived. */
    action: needsApproval && (isFinished || isUnderReview) ? undefined : `${needsApproval ? '申请' : ''}${requestName}`,
  }
}
