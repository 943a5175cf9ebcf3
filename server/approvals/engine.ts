import { listedKind, type RequestKind } from '../../src/domain/approvals/kinds.ts'
import type { Call } from '../call.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { orgs } from '../organisation/orgs.ts'
import { type User, users } from '../people/accounts.ts'
import { notify, removeDecisionNotices } from '../people/notices.ts'
import { refuse } from '../refusal.ts'
import { now } from '../time.ts'
import {
  canEditRequest,
  canListAll,
  canReadRequest,
  type Request,
  removeSteps,
  requestOf,
  requests,
  type Step,
  statusTexts,
  steps,
} from './requests.ts'
import { levelsOf } from './rules.ts'

interface Effects {
  /** Refuses if the request may not be submitted now. */
  onSubmit?(request: Request): void
  /** Does what the request asked for, once it has passed. */
  onPass?(request: Request, decider: User): void
  /** Runs after every change of the status. */
  onStatusChange?(request: Request): void
}
const effects: Partial<Record<RequestKind, Effects>> = {}
/** Registers the effects of one kind of request. */
export const registerEffects = (kind: RequestKind, kindEffects: Effects) => void (effects[kind] = kindEffects)

function updateStatus(request: Request, changes: Partial<Request>): Request {
  requests.update(request.id, { ...changes, updated_at: now() })
  const updatedRequest = requests.get(request.id)!
  effects[updatedRequest.kind]?.onStatusChange?.(updatedRequest)
  return updatedRequest
}

export function notifyOfRequest(userId: number, request: Request, action: string, { real_name, img_path }: User) {
  const { name, notice } = listedKind(request)
  // Some titles end in the name of the kind, which is already in `action`.
  const title = request.title.replace(new RegExp(`${name}$`), '')
  notify(userId, {
    category: 3,
    type: notice,
    typet_text: name,
    action: `${action}：${title || request.title}`,
    data: { code: request.code, linktype: request.kind, org_id: request.org_id },
    user_avatar: img_path,
    add_uid_text: real_name,
  })
}

/** Opens a level: every approver gets a step and a notice. */
function openLevel(request: Request, level: number, submitter = users.get(request.add_uid)!) {
  requests.update(request.id, { level })
  for (const lawyer_id of new Set(request.levels[level]!.auditors)) {
    steps.insert({ request_id: request.id, level, lawyer_id, result: 1, comments: '', created_at: now(), updated_at: '' })
    notifyOfRequest(lawyer_id, request, `${submitter.real_name}提交了${listedKind(request).name}`, submitter)
  }
}

/** Submits a request: former decisions are deleted, and the present levels of the rule apply. */
export function submitRequest({ user }: Pick<Call, 'user'>, request: Request): Request {
  effects[request.kind]?.onSubmit?.(request)
  removeSteps(request.id)
  const levels = levelsOf(orgs.get(request.org_id)!, request.rule_id)
  const openRequest = updateStatus(request, { status: 1, levels, level: 0 })
  removeDecisionNotices(request.code)
  openLevel(openRequest, 0, user)
  return requests.get(request.id)!
}

function withdrawRequest(request: Request): Request {
  removeSteps(request.id)
  return updateStatus(request, { status: 0 })
}

/**
 * Applies `status`: 1 submits, 0 withdraws. Without other fields it works only for drafts and requests under review. With the form, a
 * decided request starts anew.
 */
export function applyStatus(call: Pick<Call, 'user'>, request: Request, status: string | undefined, withForm: boolean): Request {
  if (!status) return request
  if (status === '1') {
    if (request.status === 1 && !withForm) return request
    return withForm || request.status === 0 ? submitRequest(call, request) : refuse(`当前状态：${statusTexts[request.status]}，无法操作`)
  }
  if (request.status === 0) return request
  return withForm || request.status === 1 ? withdrawRequest(request) : refuse(`当前状态：${statusTexts[request.status]}，无法操作`)
}

/** A changed filing that has been decided stays so: its matter bears its number. */
const staysDecided = ({ kind, status }: Request) => kind === 1 && status !== 1

/**
 * Runs after anything in a request was changed. Approvers decide on what they have seen, so without a `status` the request is submitted
 * again. `previousRequest` is the request before the change.
 */
export function finishRequestChange(call: Call, previousRequest: Request, status?: string) {
  const newStatus = status || (previousRequest.status && !staysDecided(previousRequest) ? '1' : undefined)
  const updatedRequest = applyStatus(call, requests.get(previousRequest.id)!, newStatus, true)
  if (updatedRequest.status) logRequestActivity(call, updatedRequest, previousRequest.status ? '修改了' : '提交了')
  else if (previousRequest.status) logRequestActivity(call, updatedRequest, '撤回了')
}

/** Submits or takes back a request from a list. */
export function changeStatus(call: Call, kind: RequestKind) {
  const request = requestOf(call, kind, call.id)
  const isAllowed = call.data.status === '1' ? canEditRequest : canListAll
  if (request.add_uid !== call.user.id && !isAllowed(request, call.user)) refuse('无权限操作！')
  const updatedRequest = applyStatus(call, request, call.data.status, false)
  if (updatedRequest.status !== request.status) logRequestActivity(call, updatedRequest, updatedRequest.status ? '提交了' : '撤回了')
}

/** Logs an action in the matter of a request or of its filing, if there is one. */
export function logRequestActivity(call: Pick<Call, 'user' | 'org'>, request: Request, action: string) {
  const { linktype, linkid } = requests.get(request.filing_id) ?? request
  const { name, money } = listedKind(request)
  if (linktype) logMatterActivity(call, { type: linktype, matter: { id: linkid } }, `${action}${name}`, request.title, money)
}

const DECIDED_MESSAGE = '该审批已处理'
export const CHANGED_REQUEST_MESSAGE = '该申请已被修改、撤回或删除，请重新打开'
/** The step, if it waits for a decision of this user. */
function waitingStep({ user }: Pick<Call, 'user'>, id: string): Step {
  const step = steps.get(id) ?? refuse(CHANGED_REQUEST_MESSAGE)
  if (step.lawyer_id !== user.id) refuse('审批不存在或无权限操作')
  return step.result === 1 ? step : refuse(DECIDED_MESSAGE)
}

/** One approver's decision. A level that agrees opens the next one; the last one decides. */
export function decideStep(call: Call) {
  const step = waitingStep(call, call.id)
  const request = requests.get(step.request_id)!
  const { result } = call.data
  if (result !== '2' && result !== '-1') refuse('请选择审核结果')
  steps.update(step.id, { result: result === '2' ? 2 : -1, comments: call.data.comments ?? '', updated_at: now() })

  const levelSteps = steps.all({ request_id: request.id, level: step.level })
  const passedCount = levelSteps.filter((it) => it.result === 2).length
  const waitingSteps = levelSteps.filter((it) => it.result === 1)
  const requiredCount = request.levels[step.level]!.passLimit
  if (passedCount < requiredCount && passedCount + waitingSteps.length >= requiredCount) return

  for (const { id } of waitingSteps) steps.update(id, { result: 0, updated_at: now() })
  if (passedCount >= requiredCount && step.level + 1 < request.levels.length) return openLevel(request, step.level + 1)
  const decidedRequest = updateStatus(request, { status: passedCount >= requiredCount ? 2 : -1 })
  if (decidedRequest.status === 2) effects[request.kind]?.onPass?.(decidedRequest, call.user)
  const outcome = `您的${listedKind(request).name}${decidedRequest.status === 2 ? '已通过' : '未通过'}`
  // Applicants get no notice of their own decision, nor after they have left.
  if (request.add_uid !== call.user.id && canReadRequest(request, users.get(request.add_uid)!))
    notifyOfRequest(request.add_uid, requests.get(request.id)!, outcome, call.user)
  logRequestActivity(call, request, decidedRequest.status === 2 ? '通过了' : '拒绝了')
}
