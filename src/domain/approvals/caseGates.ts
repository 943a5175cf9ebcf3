/** A firm may want to approve the closing and the archiving of its cases. These gates say what stops such a request. */
export type CaseRequest = 'done' | 'archive'

/** 0 a draft, 1 under review, 2 passed, -1 refused. */
type ApprovalStatus = 0 | 1 | 2 | -1
interface LatestRequest {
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
export interface OpenCase extends LatestRequests {
  firmcase_info?: { status: ApprovalStatus } | null
}

const words = { done: '结案', archive: '归档' }
const notFiled = '暂无法操作，原因：该案件尚未成功立案，请先进行立案操作~'
const latest = (request: CaseRequest, { status_text }: LatestRequest) =>
  `该案件已有${words[request]}审批申请，当前审核状态：${status_text ?? ''}`

/** What stops the user; the dialog has to be confirmed. */
export interface Stop {
  text: string
  dialog: boolean
}

// The two gates differ on purpose: from the list a draft can be taken up again,
// while the case's own page shows the latest request and stops at any.

export function stopInList(row: ListedCase, request: CaseRequest): Stop | undefined {
  if (row.firmcase_status !== 2) return { text: notFiled, dialog: true }
  if (row[`has_pending_${request}_approval`]) return { text: `该案件已有进行中的${words[request]}审批申请`, dialog: false }
  const found = row[`pending_${request}_apply`]
  if (found?.status === -1 || found?.status === 2) return { text: `${latest(request, found)}。`, dialog: false }
  return undefined
}

export function stopOnCasePage(record: OpenCase, request: CaseRequest): Stop | undefined {
  if (record.firmcase_info?.status !== 2) return { text: notFiled, dialog: true }
  const found = record[`pending_${request}_apply`]
  return found?.status === undefined ? undefined : { text: latest(request, found), dialog: true }
}
