import regions from '../../../src/data/region-tree.json' with { type: 'json' }
import { areaText } from '../../../src/domain/matters/courts.ts'
import { applySwitches } from '../../approvals/caseRequests.ts'
import { filingOf, ruleOf, statusTexts } from '../../approvals/filings.ts'
import type { Call } from '../../call.ts'
import { filesHangOn } from '../../files/access.ts'
import { bindFiles, files, removeFilesOf } from '../../files/files.ts'
import { now, type User } from '../../people/accounts.ts'
import { type Entry, list } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { procedureFields, procedureValues, processName } from '../caseKinds.ts'
import { type CaseProcess, COUNTS, caseProcesses, PROCEDURE_FILES, procedureOf } from '../caseParts.ts'
import { matterOf, type Opened, rightsOn } from '../door.ts'
import { logged } from '../log.ts'
import { touch } from '../matterForms.ts'
import { type Case, cases } from '../matters.ts'

const PASSED = 2

filesHangOn('firmfile', PROCEDURE_FILES, (id, user) => {
  const found = cases.get(caseProcesses.get(id)?.cid ?? 0)
  const rights = found && rightsOn(1, found, user)
  if (!rights) return undefined
  const may = rights.may('editCaseProcess')
  return { add: may, edit: may, del: may }
})

/** The procedure in which the case is now. */
export const latestProcedure = (cid: number): CaseProcess | undefined =>
  caseProcesses.all({ cid }, `AND ${COUNTS} ORDER BY id DESC LIMIT 1`)[0]

/** A case shows the name and the number of its latest procedure. */
function showLatest(cid: number) {
  const latest = latestProcedure(cid)
  cases.update(cid, { process_text: latest?.process_text ?? '', anhao: String(latest?.data.anhao ?? '') })
  touch(1, cid)
}

/** A request keeps its files, those of a procedure that counts are documents of the case. Files of other cases are passed over. */
function keepFiles(user: User, { id, cid, from_audit, status }: CaseProcess, ids: string) {
  const ofRequest = { file_type: 'firmfile', linktype: PROCEDURE_FILES, linkid: id } as const
  const ofCase = { file_type: 'casefile', linktype: 1, linkid: cid } as const
  const owners = from_audit && status !== PASSED ? [ofRequest] : [ofCase, ofRequest]
  bindFiles(user, ids, owners[0]!)
  const known = list(ids).filter((wanted) => owners.some((owner) => files.find({ ...owner, id: Number(wanted), is_tem_file: 0 })))
  for (const wanted of known) files.update(wanted, owners[0]!)
  caseProcesses.update(id, { file_ids: known.map(Number) })
}

/** Keeps a procedure of a case with its fields and files. */
export function addProcedure(user: User, { id: cid, type }: Case, given: Entry, ids: string, request: Partial<CaseProcess> = {}) {
  const { process_code = '' } = given
  const process = caseProcesses.insert({
    ...request,
    cid,
    process_code,
    process_text: processName(process_code, type) ?? refuse('该类案件没有这个程序'),
    data: procedureValues(process_code, given),
    created_at: now(),
  })
  keepFiles(user, process, ids)
  showLatest(cid)
  return process
}

export function storeProcedure(call: Call) {
  const { data, user } = call
  const opened = matterOf(call, 1, data.case_id || data.case_code)
  opened.rights.need('addCaseProcess')
  if (applySwitches(opened.home).process_apply_status) refuse('新增程序需要先申请，请重新打开页面')
  const { id, process_text } = addProcedure(user, opened.matter, data, data.file_ids ?? '')
  logged(call, opened, '添加了案件程序', process_text)
  return { id }
}

/** Asks the firm for a procedure. It is listed at once, with the state of the request. */
export function requestProcedure(call: Call) {
  const { data, user } = call
  const opened = matterOf(call, 1, data.case_code)
  opened.rights.need('addCaseProcess')
  if (filingOf(1, opened.matter.id)?.status !== PASSED) refuse('该案件尚未成功立案，请先进行立案操作')
  const { id: rule_id } = ruleOf(opened.home, data.rule_id)
  const request = { from_audit: 1, status: 1, rule_id, user_id: user.id }
  const { process_text } = addProcedure(user, opened.matter, data, data.file_ids ?? '', request)
  logged(call, opened, '申请了案件程序', process_text)
}

/** A procedure that can be changed: a request is in the hands of the firm. */
function editable(call: Call): Opened & { record: CaseProcess } {
  const found = procedureOf(call, call.data.process_id)
  found.rights.need('editCaseProcess')
  const { from_audit, status } = found.record
  return from_audit && status !== PASSED ? refuse(`该程序申请${statusTexts[status]}，无法修改`) : found
}

export function changeProcedure(call: Call) {
  const opened = editable(call)
  const { id, cid, process_code, process_text, data } = opened.record
  caseProcesses.update(id, { data: { ...data, ...procedureValues(process_code, call.data) } })
  if (call.data.file_ids !== undefined) keepFiles(call.user, opened.record, call.data.file_ids)
  showLatest(cid)
  logged(call, opened, '修改了案件程序', process_text)
}

/** Its documents stay with the case, and those who handle it too. */
export function removeProcedure(call: Call) {
  const opened = editable(call)
  const { id, cid, process_text } = opened.record
  removeFilesOf('firmfile', PROCEDURE_FILES, 'SELECT ?', [id])
  caseProcesses.remove({ id })
  showLatest(cid)
  logged(call, opened, '删除了案件程序', process_text)
}

const attached = ({ file_ids }: CaseProcess) =>
  (file_ids ?? []).flatMap((wanted) => {
    const file = files.get(wanted)
    if (!file) return []
    const { id, file_name, ext, save_path, is_tem_file } = file
    return [{ id, file_id: id, file_name, ext, save_path, is_tem_file }]
  })

/** A procedure as forms and lists take it: its fields side by side, choices and areas in words too. */
export function shownProcedure(process: CaseProcess) {
  const { id, process_code, process_text, from_audit, status, data } = process
  const fields = procedureFields(process_code)
  const texts = fields.flatMap(({ field, field_type, option }) => {
    if (field_type === 'AREA') return [[`${field}_text`, areaText(String(data[field] ?? ''), regions)]]
    return option ? [[`${field}_text`, option.find(({ value }) => value === data[field])?.label ?? '']] : []
  })
  return {
    ...data,
    ...Object.fromEntries(texts),
    id,
    process_code,
    process_text,
    from_audit: from_audit ?? 0,
    status,
    status_text: from_audit ? statusTexts[status] : '',
    has_trial_time: Number(fields.some(({ field }) => field === 'trial_time')),
    file_list: attached(process),
  }
}
