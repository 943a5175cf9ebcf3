import type { ApprovalStatus } from '../../src/domain/approvals/caseGates.ts'
import { listedKind, type RequestKind, requestKinds } from '../../src/domain/approvals/kinds.ts'
import type { Call } from '../call.ts'
import { type Access, registerFileAccess } from '../files/access.ts'
import { removeFilesOf, type StoredFile } from '../files/files.ts'
import { onMatterRemoval, rightsOn } from '../matters/access/door.ts'
import { type Case, type MatterType, matterTables } from '../matters/matters.ts'
import { orgs } from '../organisation/orgs.ts'
import { hasLeft, rightsIn } from '../organisation/spaces.ts'
import type { User } from '../people/accounts.ts'
import { markNoticesAsDeleted } from '../people/notices.ts'
import { refuse } from '../refusal.ts'
import { defineTable, run, type Table } from '../storage/db.ts'

/** The approvers of a level, of whom `passLimit` must agree. */
export interface Level {
  auditors: number[]
  passLimit: number
}

/** A request of any kind that the organisation has to decide. */
export interface Request {
  id: number
  code: string
  kind: RequestKind
  /** The organisation that decides, never one of its departments. */
  org_id: number
  title: string
  status: ApprovalStatus
  add_uid: number
  rule_id: number
  /** The rule's levels as they stood when the request was submitted, and the one that decides now. */
  levels: Level[]
  level: number
  /** The matter that it is about: filings, procedures, closings and archivings. 0 for the others. */
  linktype: MatterType | 0
  linkid: number
  /** 1: the matter's last one of this kind, by which it counts as filed, closed or archived. */
  latest: number
  /** The passed filing to which a request about seals or money belongs; 0 for none. */
  filing_id: number
  /** Whole fen, where it is about money. */
  amount: number
  is_lock: 0 | 1
  /** Of filings: the firm's own number, the day on which it was given, and the time of the request. */
  firm_anhao: string
  la_time: string
  wa_time: string
  /** The other fields of the form. */
  form: Record<string, string>
  /**
   * Closings and archivings: the case fields that the form really changes; missing in older requests. `form` also repeats the unchanged
   * ones.
   */
  changes?: Partial<Case>
  /** The values that `changes` replaces. */
  replaced?: Partial<Case>
  created_at: string
  updated_at: string
}
export const requests = defineTable<Request>(
  'requests',
  {
    code: 'text',
    kind: 'integer',
    org_id: 'integer',
    title: 'text',
    status: 'integer',
    add_uid: 'integer',
    rule_id: 'integer',
    levels: 'json',
    level: 'integer',
    linktype: 'integer',
    linkid: 'integer',
    latest: 'integer',
    filing_id: 'integer',
    amount: 'integer',
    is_lock: 'integer',
    firm_anhao: 'text',
    la_time: 'text',
    wa_time: 'text',
    form: 'json',
    changes: 'json',
    replaced: 'json',
    created_at: 'text',
    updated_at: 'text',
  },
  [
    'unique code',
    'linktype, linkid, kind, latest',
    // A search with the usual filters reads only this index or, for filings, the long one below: the rows themselves are large.
    'org_id, created_at, id, status, title, add_uid',
    'org_id, kind, created_at',
    'org_id, kind, wa_time, id, title, firm_anhao, add_uid, linktype, linkid, status, latest',
    'add_uid, org_id, kind, status',
    'kind, linktype, status, latest',
    'filing_id',
  ],
)

/** The requests of one kind, as if they had a table of their own. */
export function requestsOfKind(kind: RequestKind): Pick<Table<Request>, 'get' | 'all' | 'find' | 'insert' | 'update' | 'remove'> {
  return {
    get: (id) => requests.find({ id: Number(id), kind }),
    all: (where, more) => requests.all({ ...where, kind }, more),
    find: (where) => requests.find({ ...where, kind }),
    insert: (record) => requests.insert({ is_lock: 0, level: 0, levels: [], filing_id: 0, ...record, kind }),
    update: requests.update,
    remove: (where) => requests.remove({ ...where, kind }),
  }
}

/** The decision of one approver about a request. */
export interface Step {
  id: number
  request_id: number
  level: number
  lawyer_id: number
  /** 1 waits, 2 passed, -1 refused, 0 was not needed any more. */
  result: 1 | 2 | -1 | 0
  comments: string
  created_at: string
  updated_at: string
}
export const steps = defineTable<Step>(
  'steps',
  {
    request_id: 'integer',
    level: 'integer',
    lawyer_id: 'integer',
    result: 'integer',
    comments: 'text',
    created_at: 'text',
    updated_at: 'text',
  },
  ['request_id, level', 'lawyer_id, created_at, id, result, request_id'],
)

export const statusTexts: Record<ApprovalStatus, string> = { 0: '待提交', 1: '审核中', 2: '已通过', '-1': '不通过' }
export const resultTexts: Record<string, string> = { 0: '无需审批', 1: '审核中', 2: '已通过', '-1': '不通过' }

const rightsFor = (request: Request, user: User) => rightsIn(user, orgs.get(request.org_id)!)

/** Whether the user has a list of all requests like this one. */
export function canListAll(request: Pick<Request, 'kind' | 'linktype' | 'org_id'>, user: User): boolean {
  const rights = rightsIn(user, orgs.get(request.org_id)!)
  return ['allApply', ...listedKind(request).listRights].some((page) => rights.sees(page))
}

/** The user's rights on the matter of the request or of its filing; undefined if there are none, and for clients of the firm. */
function matterRights(request: Request, user: User) {
  const { linktype, linkid } = requests.get(request.filing_id) ?? request
  const matter = linktype ? matterTables[linktype].get(linkid) : undefined
  const rights = matter && rightsOn(linktype as MatterType, matter, user)
  return rights?.role === 'client' ? undefined : rights
}

export function canReadRequest(request: Request, user: User): boolean {
  if (hasLeft(user, orgs.get(request.org_id)!)) return false
  if (request.add_uid === user.id || steps.find({ request_id: request.id, lawyer_id: user.id })) return true
  return canListAll(request, user) || isOpenToMatterStaff(request, user)
}

/** Staff of the matter may read its requests. Requests about money also need the right to see the money. */
function isOpenToMatterStaff(request: Request, user: User): boolean {
  const rights = matterRights(request, user)
  return !!rights && (!listedKind(request).money || rights.may('viewCaseFinance'))
}

/** The applicant may change a draft. The kind's `editRight` also allows changing submitted and decided requests. */
export function canEditRequest(request: Request, user: User): boolean {
  const { editRight } = requestKinds[request.kind]
  const isOverseer = Boolean(editRight && !request.is_lock && rightsFor(request, user).may(editRight) && canReadRequest(request, user))
  if (isOverseer) return true
  if (request.status !== 0 || request.is_lock) return false
  if (request.add_uid === user.id) return true
  const staffRights = request.kind === 1 && matterRights(request, user)
  return !!staffRights && staffRights.role !== 'helper'
}

/**
 * Refuses a change that the user may not make. `seen_status` is the status that the form has shown: whoever did not know of a decision
 * must not undo it.
 */
export function needEditable({ data, user }: Pick<Call, 'data' | 'user'>, request: Request) {
  const { status } = request
  const isOutdated = data.seen_status && data.seen_status !== String(status)
  if (isOutdated && (status === 2 || status === -1)) refuse(`当前状态：${statusTexts[status]}，请重新打开`)
  if (!canEditRequest(request, user)) refuse('无权限操作！')
}

export function canDeleteRequest(request: Request, user: User): boolean {
  const isOpen = request.status === 0 || request.status === -1
  if (request.add_uid === user.id && isOpen) return true
  const { deleteRight } = requestKinds[request.kind]
  const rights = rightsFor(request, user)
  return canReadRequest(request, user) && (rights.may(deleteRight) || rights.sees(deleteRight))
}

/** Flags for the buttons on the pages of a request. */
export const allowedRequestActions = (request: Request, user: User) => ({
  may_edit: Number(canEditRequest(request, user)),
  may_delete: Number(canDeleteRequest(request, user)),
})

/** The request with this code or id, if the user may read it. It may belong to another organisation than the current one. */
export function requestOf({ user }: Pick<Call, 'user'>, kind: RequestKind, key: string | number): Request {
  const request = requests.find({ code: String(key), kind }) ?? requests.find({ id: Number(key) || 0, kind })
  return request && canReadRequest(request, user) ? request : refuse('申请不存在或无权限查看')
}

/** `linktype` of files that an approver attaches to a step. All other files belong to the request. */
export const STEP_FILES = 3
const kindWithFiles = new Map(Object.entries(requestKinds).map(([kind, { fileLinkType }]) => [fileLinkType, Number(kind) as RequestKind]))
/** The request to which a file belongs, by the file's `linktype` and `linkid`. */
export const requestWithFiles = ({ linktype, linkid }: Pick<StoredFile, 'linktype' | 'linkid'>) =>
  requests.find({ id: linkid, kind: kindWithFiles.get(linktype) })
for (const [kind, { fileLinkType }] of Object.entries(requestKinds)) {
  registerFileAccess('firmfile', fileLinkType, (id, user): Access | undefined => {
    const request = requests.find({ id, kind: Number(kind) as RequestKind })
    if (!request || !canReadRequest(request, user)) return undefined
    const may = canEditRequest(request, user)
    return { add: may, edit: may, del: may }
  })
}
registerFileAccess('firmfile', STEP_FILES, (id, user) => {
  const step = steps.get(id)
  const request = step && requests.get(step.request_id)
  if (!request || !canReadRequest(request, user)) return undefined
  const own = step.lawyer_id === user.id && step.result === 1
  return { add: own, edit: own, del: own }
})

/** Deletes the steps of a request with their comments and files. */
export function removeSteps(request_id: number) {
  removeFilesOf('firmfile', STEP_FILES, 'SELECT id FROM steps WHERE request_id = ?', [request_id])
  steps.remove({ request_id })
}

const removalCallbacks: ((request: Request) => void)[] = []
/** Registers a function that runs before a request is deleted, to remove references to it. */
export const onRequestRemoval = (callback: (request: Request) => void) => removalCallbacks.push(callback)

/** Deletes a request with its steps and files. Other requests lose their link to it. */
export function removeRequest(request: Request) {
  for (const callback of removalCallbacks) callback(request)
  removeSteps(request.id)
  removeFilesOf('firmfile', requestKinds[request.kind].fileLinkType, 'SELECT ?', [request.id])
  run('UPDATE requests SET filing_id = 0 WHERE filing_id = ?', [request.id])
  requests.remove({ id: request.id })
  markNoticesAsDeleted('申请', request.code, request.title)
  if (!request.latest) return
  // The previous request of this kind becomes `latest` again. Not for filings: a deleted filing leaves the matter unfiled.
  if (request.kind !== 1)
    run('UPDATE requests SET latest = 1 WHERE id = (SELECT max(id) FROM requests WHERE linktype = ? AND linkid = ? AND kind = ?)', [
      request.linktype,
      request.linkid,
      request.kind,
    ])
}

// Requests about a matter are deleted with it.
onMatterRemoval(({ type, matter: { id } }) => {
  for (const request of requests.all({ linktype: type, linkid: id })) removeRequest(request)
})
