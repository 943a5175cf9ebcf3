import { case1 } from '../../src/api/groups/case1.ts'
import { type CaseType, caseTypes } from '../../src/domain/matters/caseTypes.ts'
import { applySwitches } from '../approvals/caseRequests.ts'
import { rulesOf } from '../approvals/filings.ts'
import { answers, type Call, refuse, told } from '../call.ts'
import { bindFiles } from '../files/files.ts'
import { closingStates, processMap, processName } from '../matters/caseKinds.ts'
import { caseProcesses, parties } from '../matters/caseParts.ts'
import { definitionsFor, tagsFor } from '../matters/customFields.ts'
import { caseFigures } from '../matters/figures.ts'
import { customValues, keepStaff, refreshSearch, touch } from '../matters/matterForms.ts'
import { listMatters, similar } from '../matters/matterList.ts'
import { type Case, cases, matterLabel, mattersOf, mayOpen, removeMatter } from '../matters/matters.ts'
import { keepCharges } from '../money/charges.ts'
import { receivables } from '../money/money.ts'
import { fen } from '../numbers.ts'
import { colleagues, now, profile } from '../people/accounts.ts'
import { randomName } from '../secrets.ts'
import { trials } from './trial.ts'

interface GivenParty {
  name?: string
  dsr_type?: number
  type?: number
  c_type?: number
  [field: string]: unknown
}

// The tens digit of a role tells the side: 1 claims, 2 answers.
const onSide = (side: number) => (party: GivenParty) => Math.floor((party.c_type ?? 0) / 10) % 10 === side

/** A case without a name is called after its parties. */
function proposedName(given: GivenParty[]): string {
  const [claimant, other] = [given.find(onSide(1)), given.find(onSide(2))]
  return [claimant?.name, other?.name].filter(Boolean).join(' Vs ') || '未命名案件'
}

const texts = [
  'anyou',
  'pr_time',
  'stage_text',
  'from_text',
  'case_mark',
  'fee_subject',
  'charge_desc',
  'fee_mark',
  'j_time',
  'g_time',
  'g_address',
  'custom_tag',
] as const

function caseFields(data: Record<string, string>): Partial<Case> {
  const fields: Partial<Case> = {}
  for (const name of texts) if (data[name] !== undefined) fields[name] = data[name]
  if (data.c_amount !== undefined) fields.c_amount = fen(data.c_amount)
  if (data.w_fee !== undefined) fields.w_fee = fen(data.w_fee)
  if (data.ja_status !== undefined) fields.ja_status = data.ja_status === '' ? null : Number(data.ja_status)
  return fields
}

/** A new case with everything that its form holds, or nothing of it. */
function store(call: Call) {
  const { data, user, org } = call
  const given: GivenParty[] = JSON.parse(data.privyc_data || '[]')
  const named = given.filter(({ name }) => name?.trim())
  const found = cases.insert({
    ...caseFields(data),
    case_code: randomName().slice(0, 12),
    case_name: data.case_name?.trim() || proposedName(named),
    org_id: org.id,
    user_id: user.id,
    type: data.type && data.type in caseTypes ? (Number(data.type) as CaseType) : 1,
    g_status: data.g_time ? 3 : data.ja_status ? 2 : 1,
    degree: 1,
    custom: customValues(1, call, data.custom_fields),
    created_at: now(),
    updated_at: now(),
  })
  for (const { name, dsr_type = 1, type = 2, c_type = 0, ...more } of named)
    parties.insert({ ...more, cid: found.id, name: name!.trim(), dsr_type, type, c_type })

  const processes: ({ process_code: string } & Record<string, unknown>)[] = JSON.parse(data.process_data || '[]')
  for (const { process_code, ...values } of processes) {
    caseProcesses.insert({ cid: found.id, process_code, process_text: processName(process_code), data: values, created_at: now() })
    bindFiles(user, String(values.file_id ?? ''), { linktype: 1, linkid: found.id })
  }
  const latest = processes.at(-1)
  if (latest) cases.update(found.id, { process_text: processName(latest.process_code), anhao: String(latest.anhao ?? '') })

  keepCharges(1, found.id, data.charge_data)
  keepStaff(1, found.id, data.work_info)
  const due: { title?: string; r_amount?: string; r_date?: string; remark?: string }[] = JSON.parse(data.receive_data || '[]')
  for (const { title, r_amount, r_date, remark } of due) {
    if (title || r_amount)
      receivables.insert({
        linktype: 1,
        linkid: found.id,
        title: title || '应收款',
        amount: fen(r_amount),
        r_date,
        remark,
        created_at: now(),
      })
  }
  refreshSearch(1, found.id)
  return told('新建成功', { id: found.id, case_code: found.case_code })
}

/** The case, if this user may see it. */
function opened({ user, org, rights }: Call, found: Case | undefined): Case {
  if (!found || !mayOpen(1, found, user, org, rights)) refuse('案件不存在或无权限查看')
  return found
}

function update(call: Call) {
  const { data, rights } = call
  const found = opened(call, cases.get(call.id))
  if (data.degree !== undefined) {
    cases.update(found.id, { degree: Number(data.degree) })
    return
  }
  if (data.cl_id !== undefined || data.link_pr !== undefined || data.link_cases !== undefined) refuse('功能建设中')
  rights.need(data.g_time ? 'fileCase' : data.ja_status ? 'closeCase' : 'editCase')
  if (data.case_name !== undefined && !data.case_name.trim()) refuse('案件名称不能为空')
  cases.update(found.id, {
    ...caseFields(data),
    ...(data.case_name && { case_name: data.case_name }),
    ...(data.custom_fields && { custom: { ...found.custom, ...customValues(1, call, data.custom_fields) } }),
    ...(data.g_time ? { g_status: 3 } : data.ja_status ? { g_status: 2 } : {}),
  })
  touch(1, found.id)
  return told('保存成功')
}

export default answers(case1, {
  list: (call) => listMatters(1, call),
  create: ({ org }) => ({
    custom_fields: definitionsFor(1, org),
    custom_fields_tags: tagsFor(1, org),
    ja_status_arr: closingStates,
    c_from: ['老客户介绍', '朋友推荐', '网络咨询', '律所分配'],
    team_lawyers: colleagues(org).map(({ id, real_name }) => ({ uid: id, real_name })),
  }),
  store(call) {
    call.rights.need('addCase')
    return store(call)
  },
  save: { update },
  del(call) {
    call.rights.need('delCase')
    for (const code of (call.data.codes ?? '').split(',')) removeMatter(1, opened(call, cases.find({ case_code: code })), call.org)
    return told('删除成功')
  },
  caseSearchName: (call) => similar(1, call),
  getProcessMap: ({ org }) => ({
    ...processMap(),
    reviewrule_arr: rulesOf(org).map(({ id, name }) => ({ id, name })),
    ...applySwitches(org),
  }),
  getMycases: ({ user, org }) => mattersOf(1, user, org).map((id) => ({ id, case_name: matterLabel(1, id)!.name })),
  caseClient: ({ user, org }) => mattersOf(3, user, org).map((id) => ({ id, name: matterLabel(3, id)!.name })),
  getRelatedMembers: ({ org }) =>
    colleagues(org).map((colleague) => ({ uid: colleague.id, real_name: colleague.real_name, img_path: profile(colleague).img_path })),
  caseSummary({ data, user, org, rights }) {
    const own = new Set(mattersOf(1, user, org, data.type === '2' && rights.may('viewOrgData')))
    const coming = trials
      .all({}, 'ORDER BY start_time')
      .filter(({ cid, start_time }) => own.has(cid) && start_time >= now().slice(0, 16))
      .map(({ id, cid, start_time }) => {
        const { name, code } = matterLabel(1, cid) ?? {}
        return { id: cid, trial_id: id, case_code: code, case_name: name, trial_time: start_time }
      })
    return { recent_kt: coming }
  },
  caseAnalytics: caseFigures,
})
