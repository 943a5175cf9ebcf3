import { requestKinds } from '../../src/domain/approvals/kinds.ts'
import { type Call, withMessage } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { caseFields, withState } from '../matters/cases/fields.ts'
import { closingStates } from '../matters/forms/caseKinds.ts'
import { changesOf } from '../matters/forms/changes.ts'
import { type Case, cases } from '../matters/matters.ts'
import { readColleagueId } from '../organisation/colleagues.ts'
import { type Org, orgs } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { refuse } from '../refusal.ts'
import { readSetting, saveSetting } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { changeStatus, note, submit, takesEffect } from './engine.ts'
import { filings } from './filings.ts'
import { newRequest } from './newRequest.ts'
import { openTo, type Request, requestOf, requests, statusTexts } from './requests.ts'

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
const switches = ['process_apply_status', caseRequests[8].setting, caseRequests[9].setting]
const settingOf = (name: string, { id, pid }: Org) => `${name} ${pid || id}`

export const applySwitches = (org: Org) =>
  Object.fromEntries(switches.map((name) => [name, Number(readSetting(settingOf(name, org)) ?? 0)]))

/** Turns the named switches; false when none is named. */
export function turnSwitches(org: Org, data: Record<string, string>): boolean {
  const named = switches.filter((name) => data[name] === '0' || data[name] === '1')
  for (const name of named) saveSetting(settingOf(name, org), data[name]!)
  return named.length > 0
}

/** Refuses a request about a case without a passed filing. Only firms need filings. */
function needFiled({ org_id, linktype, linkid }: Pick<Request, 'org_id' | 'linktype' | 'linkid'>) {
  const isFirm = orgs.get(org_id)!.type === 3
  if (isFirm && filings.find({ linktype, linkid, latest: 1 })?.status !== 2) refuse('该案件尚未成功立案，请先进行立案操作')
}

for (const kind of [8, 9] as const) {
  const { word, day } = caseRequests[kind]
  takesEffect(kind, {
    submits(request) {
      needFiled(request)
      const others = requests.all({ kind, linktype: 1, linkid: request.linkid }).filter(({ id }) => id !== request.id)
      if (others.some(({ status }) => status === 1 || status === 2)) refuse(`该案件已有${word}审批申请`)
    },
    moved({ id, status, linkid }) {
      // `latest` marks the request that was submitted last.
      if (status !== 1) return
      for (const other of requests.all({ kind, linktype: 1, linkid, latest: 1 })) requests.update(other.id, { latest: 0 })
      requests.update(id, { latest: 1 })
    },
    passed({ id, linkid, form, changes, replaced }) {
      const found = cases.get(linkid)!
      // What colleagues have written since the request stays.
      const isAsBefore = ([name]: [string, unknown]) =>
        !replaced || (found[name as keyof Case] ?? null) === (replaced[name as keyof Case] ?? null)
      const dated = { [day]: form[day] || now().slice(0, 10) }
      requests.update(id, { form: { ...form, ...dated } })
      const given = { ...Object.fromEntries(Object.entries(changes ?? caseFields(form)).filter(isAsBefore)), ...dated }
      cases.update(linkid, { ...withState(given, found), updated_at: now() })
    },
  })
}

/** Asks the firm to close or to archive a case. */
const ask = (kind: Kind) => (call: Call) => {
  const { data } = call
  const { right, fields } = caseRequests[kind]
  const opened = matterOf(call, 1)
  opened.rights.need(right)
  const form: Request['form'] = { ...Object.fromEntries(fields.map((name) => [name, data[name] ?? ''])), case_mark: data.remark ?? '' }
  const changes = changesOf<Case>(opened, caseFields(form), undefined)
  readColleagueId(opened.home, form.g_user)
  const { matter } = opened
  const replaced = Object.fromEntries(Object.keys(changes).map((name) => [name, matter[name as keyof Case]]))
  const about = { linktype: 1, linkid: matter.id, title: caseRequestTitle(kind, matter.id) } as const
  const request = newRequest(call, kind, opened.home, { ...about, form, changes, replaced })
  submit(request)
  note(call, request, '提交了')
  return withMessage('提交成功', { code: request.code })
}

/** The request as its own page shows it. */
const look = (kind: Kind) => (call: Call) => {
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
      ...openTo(request, call.user),
    },
  }
}
const change = (kind: Kind) => (call: Call) => {
  changeStatus(call, kind)
  return withMessage('操作成功')
}

export const caseRequestHandlers = {
  firmcasedoneStore: ask(8),
  firmcasedoneShow: look(8),
  firmcasedoneUpdate: change(8),
  firmcasearchiveStore: ask(9),
  firmcasearchiveShow: look(9),
  firmcasearchiveUpdate: change(9),
}

const latest = (cid: number, kind: Kind) => {
  const request = requests.find({ linktype: 1, linkid: cid, kind, latest: 1 })
  if (!request) return null
  const { status, form } = request
  const { j_time, ja_status, g_time, g_address } = form
  return { status, status_text: statusTexts[status], j_time, ja_status_text: closingStates[Number(ja_status || -1)], g_time, g_address }
}

/** State of the latest closing and archiving requests of a case. */
export function requestsOf(cid: number) {
  const done = latest(cid, 8)
  const archive = latest(cid, 9)
  return {
    has_pending_done_approval: Number(done?.status === 1),
    pending_done_apply: done,
    has_pending_archive_approval: Number(archive?.status === 1),
    pending_archive_apply: archive,
  }
}
