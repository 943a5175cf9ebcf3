import regions from '../../../src/data/region-tree.json' with { type: 'json' }
import { requestKinds } from '../../../src/domain/approvals/kinds.ts'
import { areaText } from '../../../src/domain/matters/courts.ts'
import { approvalSettingsOf } from '../../approvals/caseRequests.ts'
import { logRequestActivity, registerEffects, submitRequest } from '../../approvals/engine.ts'
import { filingOf } from '../../approvals/filings.ts'
import { createRequest } from '../../approvals/newRequest.ts'
import { allowedRequestActions, canEditRequest, onRequestRemoval, requestOf, requests, statusTexts } from '../../approvals/requests.ts'
import type { Call } from '../../call.ts'
import { bindFiles } from '../../files/access.ts'
import { copyFiles, files } from '../../files/files.ts'
import { type User, users } from '../../people/accounts.ts'
import type { FormFields } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { linkHearings, moveHearings, removeHearings } from '../../schedule/hearings.ts'
import { now } from '../../time.ts'
import { matterOf, type OpenedMatter } from '../access/door.ts'
import { type CaseProcedure, caseProcedures, IS_EFFECTIVE, procedureOf } from '../caseParts.ts'
import { procedureFields, procedureName, readProcedureValues } from '../forms/caseKinds.ts'
import { refreshSearch, touchMatter } from '../forms/matterForms.ts'
import { logMatterActivity } from '../log/log.ts'
import { type Case, cases } from '../matters.ts'

const PASSED = 2

/** The procedure in which the case is now. */
const latestProcedure = (cid: number): CaseProcedure | undefined =>
  caseProcedures.all({ cid }, `AND ${IS_EFFECTIVE} ORDER BY id DESC LIMIT 1`)[0]

/** A case shows the name and the number of its latest procedure. */
function refreshLatestProcedure(cid: number) {
  const latest = latestProcedure(cid)
  cases.update(cid, { process_text: latest?.process_text ?? '', anhao: String(latest?.data.anhao ?? '') })
  touchMatter(1, cid)
}

const filesOfRequest = (linkid: number) => ({ file_type: 'firmfile', linktype: requestKinds[7].fileLinkType, linkid }) as const
const filesOfCase = (linkid: number) => ({ file_type: 'casefile', linktype: 1, linkid }) as const

/** Attaches files to the case, or to the request if it has not passed yet. */
function attachFiles(user: User, { id, cid, from_audit, status, request_id }: CaseProcedure, ids: string) {
  const owner = from_audit && status !== PASSED ? filesOfRequest(request_id) : filesOfCase(cid)
  caseProcedures.update(id, { file_ids: bindFiles(user, ids, owner).map((file) => file.id) })
}

/** Keeps a procedure of a case with its fields and files. */
export function addProcedure(user: User, { id: cid, type }: Case, values: FormFields, ids: string, request: Partial<CaseProcedure> = {}) {
  const { process_code = '' } = values
  const procedure = caseProcedures.insert({
    ...request,
    cid,
    user_id: user.id,
    process_code,
    process_text: procedureName(process_code, type) ?? refuse('该类案件没有这个程序'),
    data: readProcedureValues(process_code, values),
    created_at: now(),
  })
  attachFiles(user, procedure, ids)
  refreshLatestProcedure(cid)
  return procedure
}

export function createProcedure(call: Call) {
  const { data, user } = call
  const opened = matterOf(call, 1, data.case_id || data.case_code)
  opened.rights.need('addCaseProcess')
  if (approvalSettingsOf(opened.home).process_apply_status) refuse('新增程序需要先申请，请重新打开页面')
  const { id, process_text } = addProcedure(user, opened.matter, data, data.file_ids ?? '')
  logMatterActivity(call, opened, '添加了案件程序', process_text)
  return { id }
}

/** Asks the firm for a procedure, which is listed at once with the state of the request. Answers the request's code. */
export function requestProcedure(call: Call) {
  const { data, user } = call
  const opened = matterOf(call, 1, data.case_code)
  opened.rights.need('addCaseProcess')
  const { id: linkid, case_name } = opened.matter
  const request = createRequest(call, 7, opened.home, { linktype: 1, linkid })
  const requestFields = { from_audit: 1, status: 0, request_id: request.id } as const
  const { process_text } = addProcedure(user, opened.matter, data, data.file_ids ?? '', requestFields)
  requests.update(request.id, { title: `${case_name}${process_text}` })
  logRequestActivity(call, submitRequest(call, requests.get(request.id)!), '提交了')
  return request.code
}

const procedureOfRequest = (request_id: number) => caseProcedures.find({ request_id })
registerEffects(7, {
  onSubmit({ linkid }) {
    if (filingOf(1, linkid)?.status !== PASSED) refuse('该案件尚未成功立案，请先进行立案操作')
  },
  onStatusChange({ id, status }) {
    const procedure = procedureOfRequest(id)
    if (procedure) caseProcedures.update(procedure.id, { status })
  },
  onPass({ id, linkid }) {
    const procedure = procedureOfRequest(id)!
    // The case gets copies of the files: the request goes on showing what was approved.
    caseProcedures.update(procedure.id, { file_ids: copyFiles(filesOfRequest(id), filesOfCase(linkid)) })
    linkHearings(procedure)
    refreshLatestProcedure(linkid)
  },
})
onRequestRemoval(({ id, kind, status }) => {
  const procedure = kind === 7 && procedureOfRequest(id)
  if (!procedure) return
  if (status === PASSED) return caseProcedures.update(procedure.id, { request_id: 0 })
  caseProcedures.remove({ id: procedure.id })
  refreshSearch(1, procedure.cid)
})

/** The procedure, if the user may change it. It is locked while a request for it has not passed. */
function editableProcedureOf(call: Call): OpenedMatter & { record: CaseProcedure } {
  const opened = procedureOf(call, call.data.process_id)
  if (!opened.rights.mayAsAuthor(opened.record, call.user)) opened.rights.need('editCaseProcess')
  const { from_audit, status } = opened.record
  return from_audit && status !== PASSED ? refuse(`该程序申请${statusTexts[status]}，无法修改`) : opened
}

function saveValues(call: Call, procedure: CaseProcedure) {
  const { id, process_code, data } = procedure
  caseProcedures.update(id, { data: { ...data, ...readProcedureValues(process_code, call.data) } })
  moveHearings(call, procedure)
}

export function changeProcedure(call: Call) {
  const opened = editableProcedureOf(call)
  const { cid, process_text, file_ids } = opened.record
  saveValues(call, opened.record)
  // New files are added to the stored ones: the form may not know a file that a colleague has attached since.
  if (call.data.file_ids) attachFiles(call.user, opened.record, [...(file_ids ?? []), call.data.file_ids].join())
  refreshLatestProcedure(cid)
  logMatterActivity(call, opened, '修改了案件程序', process_text)
}

/** The procedure's documents and undertakers stay with the case. */
export function removeProcedure(call: Call) {
  const opened = editableProcedureOf(call)
  const { id, cid, process_text } = opened.record
  removeHearings(call, opened.record)
  caseProcedures.remove({ id })
  refreshLatestProcedure(cid)
  logMatterActivity(call, opened, '删除了案件程序', process_text)
}

const attachedFilesOf = ({ file_ids }: CaseProcedure) =>
  (file_ids ?? []).flatMap((fileId) => {
    const file = files.get(fileId)
    if (!file) return []
    const { id, file_name, ext, save_path, is_tem_file } = file
    return [{ id, file_id: id, file_name, ext, save_path, is_tem_file }]
  })

/** A procedure as forms and lists take it: its fields side by side, choices and areas in words too. */
export function toProcedureRow(procedure: CaseProcedure) {
  const { id, process_code, process_text, from_audit, status, data } = procedure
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
    file_list: attachedFilesOf(procedure),
  }
}

const fileNamesOf = (procedure: CaseProcedure) =>
  attachedFilesOf(procedure)
    .map(({ file_name }) => file_name)
    .join('、')

/** A procedure that the firm was asked for, as the page of the request shows it. */
export function requestedProcedure(call: Call) {
  const request = requestOf(call, 7, call.id)
  const { id, code, status, title, linkid, created_at } = request
  const procedure = procedureOfRequest(id)
  const filing = filingOf(1, linkid)
  const { case_name, type } = cases.get(linkid)!
  return {
    firmprocess: {
      id,
      code,
      status,
      title,
      linktype: 1,
      linkid,
      created_at,
      case_type: type,
      status_text: statusTexts[status],
      add_uid_text: users.get(request.add_uid)?.real_name ?? '',
      process_code: procedure?.process_code ?? '',
      process_data: procedure ? { ...toProcedureRow(procedure), file_id: fileNamesOf(procedure) } : {},
      linkinfo: { case_name, firm_anhao: filing?.firm_anhao ?? '' },
      ...allowedRequestActions(request, call.user),
    },
  }
}
export function changeRequestedProcedure(call: Call) {
  const request = requestOf(call, 7, call.id)
  const procedure = procedureOfRequest(request.id) ?? refuse('申请不存在或无权限查看')
  if (!canEditRequest(request, call.user)) refuse('无权限操作！')
  saveValues(call, procedure)
}
