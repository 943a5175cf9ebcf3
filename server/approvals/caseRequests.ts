import { requestKinds } from '../../src/domain/approvals/kinds.ts'
import { type Call, withMessage } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { readCaseFields, withState } from '../matters/cases/fields.ts'
import { closingStates } from '../matters/forms/caseKinds.ts'
import { changesOf } from '../matters/forms/changes.ts'
import { type Case, cases } from '../matters/matters.ts'
import { readColleagueId } from '../organisation/colleagues.ts'
import { type Org, orgs } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { refuse } from '../refusal.ts'
import { readSetting, saveSetting } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { changeStatus, logRequestActivity, registerEffects, submitRequest } from './engine.ts'
import { filings } from './filings.ts'
import { createRequest } from './newRequest.ts'
import { allowedRequestActions, type Request, requestOf, requests, statusTexts } from './requests.ts'

type Kind = 8 | 9
interface CaseRequest {
  word: string
  /** The right to do it, or to ask for it. */
  right: string
  /** The firm's setting that requires an approved request. */
  setting: string
  /** The field with the day on which it was done, and all fields that it fills. */
  day: 'j_time' | 'g_time'
  fields: (keyof Case)[]
}
/** The closing (8) and the archiving (9) of a case, which a firm may want to approve. */
export const caseRequests: Record<Kind, CaseRequest> = {
  8: {
    word: '结案',
    right: 'closeCase',
    setting: 'case_done_apply_status',
    day: 'j_time',
    fields: ['j_time', 'ja_status', 'actual_receipt'],
  },
  9: {
    word: '归档',
    right: 'fileCase',
    setting: 'case_archive_apply_status',
    day: 'g_time',
    fields: ['g_time', 'g_user', 'g_address'],
  },
}

export const caseRequestTitle = (kind: Kind, cid: number) => `${cases.get(cid)!.case_name}${caseRequests[kind].word}申请`

/** Settings of a firm that require a request for a new procedure, a closing or an archiving: 1 on, 0 off. */
const approvalSettings = ['process_apply_status', caseRequests[8].setting, caseRequests[9].setting]
const settingKey = (name: string, { id, pid }: Org) => `${name} ${pid || id}`

export const approvalSettingsOf = (org: Org) =>
  Object.fromEntries(approvalSettings.map((name) => [name, Number(readSetting(settingKey(name, org)) ?? 0)]))

/** Stores the settings that the request names; false if it names none. */
export function saveApprovalSettings(org: Org, data: Record<string, string>): boolean {
  const requestedSettings = approvalSettings.filter((name) => data[name] === '0' || data[name] === '1')
  for (const name of requestedSettings) saveSetting(settingKey(name, org), data[name]!)
  return requestedSettings.length > 0
}

/** Refuses a request about a case without a passed filing. Only firms need filings. */
function needPassedFiling({ org_id, linktype, linkid }: Pick<Request, 'org_id' | 'linktype' | 'linkid'>) {
  const isFirm = orgs.get(org_id)!.type === 3
  if (isFirm && filings.find({ linktype, linkid, latest: 1 })?.status !== 2) refuse('该案件尚未成功立案，请先进行立案操作')
}

for (const kind of [8, 9] as const) {
  const { word, day } = caseRequests[kind]
  registerEffects(kind, {
    onSubmit(request) {
      needPassedFiling(request)
      const others = requests.all({ kind, linktype: 1, linkid: request.linkid }).filter(({ id }) => id !== request.id)
      if (others.some(({ status }) => status === 1 || status === 2)) refuse(`该案件已有${word}审批申请`)
    },
    onStatusChange({ id, status, linkid }) {
      // `latest` marks the last submitted request.
      if (status !== 1) return
      for (const other of requests.all({ kind, linktype: 1, linkid, latest: 1 })) requests.update(other.id, { latest: 0 })
      requests.update(id, { latest: 1 })
    },
    onPass({ id, linkid, form, changes, replaced }) {
      const storedCase = cases.get(linkid)!
      // What colleagues have written since the request stays.
      const isUnchanged = ([name]: [string, unknown]) =>
        !replaced || (storedCase[name as keyof Case] ?? null) === (replaced[name as keyof Case] ?? null)
      const dateField = { [day]: form[day] || now().slice(0, 10) }
      requests.update(id, { form: { ...form, ...dateField } })
      const values = { ...Object.fromEntries(Object.entries(changes ?? readCaseFields(form)).filter(isUnchanged)), ...dateField }
      cases.update(linkid, { ...withState(values, storedCase), updated_at: now() })
    },
  })
}

/** Asks the firm to close or to archive a case. */
const createCaseRequest = (kind: Kind) => (call: Call) => {
  const { data } = call
  const { right, fields } = caseRequests[kind]
  const opened = matterOf(call, 1)
  opened.rights.need(right)
  const form: Request['form'] = { ...Object.fromEntries(fields.map((name) => [name, data[name] ?? ''])), case_mark: data.remark ?? '' }
  const changes = changesOf<Case>(opened, readCaseFields(form), undefined)
  readColleagueId(opened.home, form.g_user)
  const { matter } = opened
  const replaced = Object.fromEntries(Object.keys(changes).map((name) => [name, matter[name as keyof Case]]))
  const requestFields = { linktype: 1, linkid: matter.id, title: caseRequestTitle(kind, matter.id) } as const
  const request = createRequest(call, kind, opened.home, { ...requestFields, form, changes, replaced })
  submitRequest(call, request)
  logRequestActivity(call, request, '提交了')
  return withMessage('提交成功', { code: request.code })
}

/** The request as its own page shows it. */
const caseRequestDetail = (kind: Kind) => (call: Call) => {
  const request = requestOf(call, kind, call.id)
  const { id, code, status, title, linkid, form, created_at, add_uid } = request
  const { case_name, case_code } = cases.get(linkid)!
  return {
    [requestKinds[kind].word]: {
      id,
      code,
      status,
      title,
      linkid,
      linktype: 1,
      created_at,
      ...form,
      status_text: statusTexts[status],
      ja_status_text: closingStates[Number(form.ja_status || -1)] ?? '',
      remark: form.case_mark,
      add_uid_text: users.get(add_uid)?.real_name ?? '',
      linkinfo: { case_name, case_code },
      ...allowedRequestActions(request, call.user),
    },
  }
}
const changeCaseRequest = (kind: Kind) => (call: Call) => {
  changeStatus(call, kind)
  return withMessage('操作成功')
}

export const caseRequestHandlers = {
  firmcasedoneStore: createCaseRequest(8),
  firmcasedoneShow: caseRequestDetail(8),
  firmcasedoneUpdate: changeCaseRequest(8),
  firmcasearchiveStore: createCaseRequest(9),
  firmcasearchiveShow: caseRequestDetail(9),
  firmcasearchiveUpdate: changeCaseRequest(9),
}

const latestRequestState = (cid: number, kind: Kind) => {
  const request = requests.find({ linktype: 1, linkid: cid, kind, latest: 1 })
  if (!request) return null
  const { status, form } = request
  const { j_time, ja_status, g_time, g_address } = form
  return { status, status_text: statusTexts[status], j_time, ja_status_text: closingStates[Number(ja_status || -1)], g_time, g_address }
}

/** State of the latest closing and archiving requests of a case. */
export function caseRequestStates(cid: number) {
  const closing = latestRequestState(cid, 8)
  const archiving = latestRequestState(cid, 9)
  return {
    has_pending_done_approval: Number(closing?.status === 1),
    pending_done_apply: closing,
    has_pending_archive_approval: Number(archiving?.status === 1),
    pending_archive_apply: archiving,
  }
}
