import { listedKind, type RequestKind } from '../../src/domain/approvals/kinds.ts'
import type { Call } from '../call.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { orgs } from '../organisation/orgs.ts'
import { type User, users } from '../people/accounts.ts'
import { forgetAsking, notify } from '../people/notices.ts'
import { refuse } from '../refusal.ts'
import { now } from '../time.ts'
import { forgetSteps, listsAll, mayEdit, mayRead, type Request, requestOf, requests, type Step, statusTexts, steps } from './requests.ts'
import { levelsOf } from './rules.ts'

interface Effects {
  /** Refuses if the request may not be submitted now. */
  submits?(request: Request): void
  /** Does what the request asked for, once it has passed. */
  passed?(request: Request, decider: User): void
  /** Runs after every change of the status. */
  moved?(request: Request): void
}
const effects: Partial<Record<RequestKind, Effects>> = {}
/** Registers the effects of one kind of request. */
export const takesEffect = (kind: RequestKind, given: Effects) => void (effects[kind] = given)

function move(request: Request, changes: Partial<Request>): Request {
  requests.update(request.id, { ...changes, updated_at: now() })
  const moved = requests.get(request.id)!
  effects[moved.kind]?.moved?.(moved)
  return moved
}

export function tell(userId: number, request: Request, action: string, { real_name, img_path }: User) {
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
function ask(request: Request, level: number) {
  requests.update(request.id, { level })
  const applicant = users.get(request.add_uid)!
  for (const lawyer_id of new Set(request.levels[level]!.auditors)) {
    steps.insert({ request_id: request.id, level, lawyer_id, result: 1, comments: '', created_at: now(), updated_at: '' })
    tell(lawyer_id, request, `${applicant.real_name}提交了${listedKind(request).name}`, applicant)
  }
}

/** Submits a request: former decisions are deleted, and the present levels of the rule apply. */
export function submit(request: Request): Request {
  effects[request.kind]?.submits?.(request)
  forgetSteps(request.id)
  const levels = levelsOf(orgs.get(request.org_id)!, request.rule_id)
  const open = move(request, { status: 1, levels, level: 0 })
  forgetAsking(request.code)
  ask(open, 0)
  return requests.get(request.id)!
}

function withdraw(request: Request): Request {
  forgetSteps(request.id)
  return move(request, { status: 0 })
}

/**
 * Applies `status`: 1 submits, 0 withdraws. Without other fields it works only for drafts and requests under review. With the form, a
 * decided request starts anew.
 */
export function place(request: Request, status: string | undefined, withForm: boolean): Request {
  if (!status) return request
  if (status === '1') {
    if (request.status === 1 && !withForm) return request
    return withForm || request.status === 0 ? submit(request) : refuse(`当前状态：${statusTexts[request.status]}，无法操作`)
  }
  if (request.status === 0) return request
  return withForm || request.status === 1 ? withdraw(request) : refuse(`当前状态：${statusTexts[request.status]}，无法操作`)
}

/** A changed filing that has been decided stays so: its matter bears its number. */
const staysDecided = ({ kind, status }: Request) => kind === 1 && status !== 1

/**
 * Runs after anything in a request was changed. Approvers decide on what they have seen, so without a `status` the request is submitted
 * again. `former` is the request before the change.
 */
export function afterChange(call: Call, former: Request, status?: string) {
  const wanted = status || (former.status && !staysDecided(former) ? '1' : undefined)
  const placed = place(requests.get(former.id)!, wanted, true)
  if (placed.status) note(call, placed, former.status ? '修改了' : '提交了')
  else if (former.status) note(call, placed, '撤回了')
}

/** Submits or takes back a request from a list. */
export function changeStatus(call: Call, kind: RequestKind) {
  const request = requestOf(call, kind, call.id)
  const may = call.data.status === '1' ? mayEdit : listsAll
  if (request.add_uid !== call.user.id && !may(request, call.user)) refuse('无权限操作！')
  const placed = place(request, call.data.status, false)
  if (placed.status !== request.status) note(call, placed, placed.status ? '提交了' : '撤回了')
}

/** Logs an action in the matter of a request or of its filing, if there is one. */
export function note(call: Pick<Call, 'user' | 'org'>, request: Request, deed: string) {
  const { linktype, linkid } = requests.get(request.filing_id) ?? request
  const { name, money } = listedKind(request)
  if (linktype) logMatterActivity(call, { type: linktype, matter: { id: linkid } }, `${deed}${name}`, request.title, money)
}

const isDecided = '该审批已处理'
export const ASKED_ANEW = '该申请已被修改、撤回或删除，请重新打开'
/** The step, if it waits for a decision of this user. */
function waitingStep({ user }: Pick<Call, 'user'>, id: string): Step {
  const step = steps.get(id) ?? refuse(ASKED_ANEW)
  if (step.lawyer_id !== user.id) refuse('审批不存在或无权限操作')
  return step.result === 1 ? step : refuse(isDecided)
}

/** One approver's decision. A level that agrees opens the next one; the last one decides. */
export function decide(call: Call) {
  const step = waitingStep(call, call.id)
  const request = requests.get(step.request_id)!
  const { result } = call.data
  if (result !== '2' && result !== '-1') refuse('请选择审核结果')
  steps.update(step.id, { result: result === '2' ? 2 : -1, comments: call.data.comments ?? '', updated_at: now() })

  const level = steps.all({ request_id: request.id, level: step.level })
  const passed = level.filter((it) => it.result === 2).length
  const waiting = level.filter((it) => it.result === 1)
  const needed = request.levels[step.level]!.passLimit
  if (passed < needed && passed + waiting.length >= needed) return

  for (const { id } of waiting) steps.update(id, { result: 0, updated_at: now() })
  if (passed >= needed && step.level + 1 < request.levels.length) return ask(request, step.level + 1)
  const decided = move(request, { status: passed >= needed ? 2 : -1 })
  if (decided.status === 2) effects[request.kind]?.passed?.(decided, call.user)
  const outcome = `您的${listedKind(request).name}${decided.status === 2 ? '已通过' : '未通过'}`
  // Applicants get no notice of their own decision, nor after they have left.
  if (request.add_uid !== call.user.id && mayRead(request, users.get(request.add_uid)!))
    tell(request.add_uid, requests.get(request.id)!, outcome, call.user)
  note(call, request, decided.status === 2 ? '通过了' : '拒绝了')
}
