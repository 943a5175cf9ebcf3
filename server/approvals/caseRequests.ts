import { type Call, refuse, told } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { caseFields, withState } from '../matters/cases/fields.ts'
import { closingStates } from '../matters/forms/caseKinds.ts'
import { changesOf } from '../matters/forms/changes.ts'
import { type Case, cases } from '../matters/matters.ts'
import { personNamed } from '../organisation/colleagues.ts'
import { type Org, orgs } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { keepSetting, setting } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { changeStatus, note, submit, takesEffect } from './engine.ts'
import { filings } from './filings.ts'
import { newRequest } from './newRequest.ts'
import { openTo, type Request, requestOf, requests, statusTexts } from './requests.ts'

// A firm may want to approve the closing (8) and the archiving (9) of its cases.
type Kind = 8 | 9
const words = { 8: '结案', 9: '归档' }
export const caseRequestTitle = (kind: Kind, cid: number) => `${cases.get(cid)!.case_name}${words[kind]}申请`
const rightsTo = { 8: 'closeCase', 9: 'fileCase' }

/** Settings of a firm that require a request for a new procedure, a closing or an archiving: 1 on, 0 off. */
const switches = ['process_apply_status', 'case_done_apply_status', 'case_archive_apply_status']
const settingOf = (name: string, { id, pid }: Org) => `${name} ${pid || id}`

export const applySwitches = (org: Org) => Object.fromEntries(switches.map((name) => [name, Number(setting(settingOf(name, org)) ?? 0)]))

/** Turns the named switches; false when none is named. */
export function turnSwitches(org: Org, data: Record<string, string>): boolean {
  const named = switches.filter((name) => data[name] === '0' || data[name] === '1')
  for (const name of named) keepSetting(settingOf(name, org), data[name]!)
  return named.length > 0
}

/** Refuses a request about a case without a passed filing. Only firms need filings. */
export function needFiled({ org_id, linktype, linkid }: Pick<Request, 'org_id' | 'linktype' | 'linkid'>) {
  const isFirm = orgs.get(org_id)!.type === 3
  if (isFirm && filings.find({ linktype, linkid, latest: 1 })?.status !== 2) refuse('该案件尚未成功立案，请先进行立案操作')
}

for (const kind of [8, 9] as const) {
  takesEffect(kind, {
    submits(request) {
      needFiled(request)
      const others = requests.all({ kind, linktype: 1, linkid: request.linkid }).filter(({ id }) => id !== request.id)
      if (others.some(({ status }) => status === 1 || status === 2)) refuse(`该案件已有${words[kind]}审批申请`)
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
      const day = kind === 8 ? 'j_time' : 'g_time'
      const dated = { [day]: form[day] || now().slice(0, 10) }
      requests.update(id, { form: { ...form, ...dated } })
      const given = { ...Object.fromEntries(Object.entries(changes ?? caseFields(form)).filter(isAsBefore)), ...dated }
      cases.update(linkid, { ...withState(given, found), updated_at: now() })
    },
  })
}

const fields = { 8: ['j_time', 'ja_status', 'actual_receipt'], 9: ['g_time', 'g_user', 'g_address'] }

/** Asks the firm to close or to archive a case. */
const ask = (kind: Kind) => (call: Call) => {
  const opened = matterOf(call, 1)
  opened.rights.need(rightsTo[kind])
  const { case_mark: _mark, ...given } = call.data
  const form = Object.fromEntries([...fields[kind].map((name) => [name, given[name] ?? '']), ['case_mark', given.remark ?? '']])
  const changes = changesOf<Case>(opened, caseFields(form), undefined)
  personNamed(opened.home, form.g_user)
  const { matter } = opened
  const replaced = Object.fromEntries(Object.keys(changes).map((name) => [name, matter[name as keyof Case]]))
  const about = { linktype: 1, linkid: matter.id, title: caseRequestTitle(kind, matter.id) } as const
  const request = newRequest(call, kind, opened.home, { ...about, form, changes, replaced })
  submit(request)
  note(call, request, '提交了')
  return told('提交成功', { code: request.code })
}

/** The request as its own page shows it. */
const look = (kind: Kind, word: string) => (call: Call) => {
  const request = requestOf(call, kind, call.id)
  const { id, code, status, title, linkid, form, created_at, add_uid } = request
  const { case_name, case_code } = cases.get(linkid)!
  return {
    [word]: {
      ...{ id, code, status, title, linkid, linktype: 1, created_at, ...form },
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
  return told('操作成功')
}

export const caseRequestHandlers = {
  firmcasedoneStore: ask(8),
  firmcasedoneShow: look(8, 'firmcasedone'),
  firmcasedoneUpdate: change(8),
  firmcasearchiveStore: ask(9),
  firmcasearchiveShow: look(9, 'firmcasearchive'),
  firmcasearchiveUpdate: change(9),
}

const latest = (cid: number, kind: Kind) => {
  const request = requests.find({ linktype: 1, linkid: cid, kind, latest: 1 })
  if (!request) return null
  const { status, form } = request
  const wanted =
    kind === 8
      ? { j_time: form.j_time, ja_status_text: closingStates[Number(form.ja_status || -1)] }
      : { g_time: form.g_time, g_address: form.g_address }
  return { status, status_text: statusTexts[status], ...wanted }
}

/** State of the latest closing and archiving requests of a case. */
export function requestsOf(cid: number) {
  const [done, archive] = [latest(cid, 8), latest(cid, 9)]
  return {
    has_pending_done_approval: Number(done?.status === 1),
    pending_done_apply: done,
    has_pending_archive_approval: Number(archive?.status === 1),
    pending_archive_apply: archive,
  }
}
