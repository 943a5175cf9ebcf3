import { case1 } from '../../src/api/groups/case1.ts'
import { type CaseType, caseTypes } from '../../src/domain/matters/caseTypes.ts'
import { applySwitches } from '../approvals/caseRequests.ts'
import { rulesOf } from '../approvals/filings.ts'
import { answers, type Call, clients, refuse, told } from '../call.ts'
import { closingStates, processMap } from '../matters/caseKinds.ts'
import { caseProcesses, parties, procedureOf } from '../matters/caseParts.ts'
import { authoritiesIn } from '../matters/court/authorities.ts'
import { comingHearings } from '../matters/court/hearings.ts'
import {
  addProcedure,
  changeProcedure,
  removeProcedure,
  requestProcedure,
  shownProcedure,
  storeProcedure,
} from '../matters/court/procedures.ts'
import { undertakers } from '../matters/court/undertakers.ts'
import { definitionsFor, tagsFor } from '../matters/customFields.ts'
import { matterOf, removeMatter } from '../matters/door.ts'
import { caseFigures } from '../matters/figures.ts'
import { customValues, keepStaff, refreshSearch, touch } from '../matters/matterForms.ts'
import { listMatters, similar } from '../matters/matterList.ts'
import { type Case, cases } from '../matters/matters.ts'
import { recordOf } from '../matters/records.ts'
import { namesHere } from '../matters/scope.ts'
import { keepCharges } from '../money/charges.ts'
import { receivables } from '../money/money.ts'
import { colleagues, now, profile } from '../people/accounts.ts'
import { type Entry, fen, list, records, whole } from '../readers.ts'
import { randomName } from '../secrets.ts'

// The tens digit of a role tells the side: 1 claims, 2 answers.
const onSide = (side: number) => (party: Entry) => Math.floor(Number(party.c_type) / 10) % 10 === side

/** A case without a name is called after its parties. */
function proposedName(given: Entry[]): string {
  const [claimant, other] = [given.find(onSide(1)), given.find(onSide(2))]
  return [claimant?.name, other?.name].filter(Boolean).join(' Vs ').slice(0, 200) || '未命名案件'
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
  if (data.ja_status !== undefined) fields.ja_status = data.ja_status === '' ? null : whole(data.ja_status)
  return fields
}

/** A new case with everything that its form holds, or nothing of it. */
function store(call: Call) {
  const { data, user, org } = call
  const named = records(data.privyc_data).filter(({ name }) => name?.trim())
  const found = cases.insert({
    ...caseFields(data),
    case_code: randomName().slice(0, 12),
    case_name: data.case_name?.trim() || proposedName(named),
    org_id: org.id,
    user_id: user.id,
    type: data.type && data.type in caseTypes ? (Number(data.type) as CaseType) : 1,
    g_status: data.g_time ? 3 : data.ja_status ? 2 : 1,
    degree: 1,
    custom: customValues(1, org, data.custom_fields),
    created_at: now(),
    updated_at: now(),
  })
  for (const { name, dsr_type, type, c_type, sex, ...more } of named)
    parties.insert({
      ...more,
      cid: found.id,
      name: name!.trim(),
      dsr_type: whole(dsr_type, { otherwise: 1 }),
      type: whole(type, { otherwise: 2 }),
      c_type: whole(c_type),
      sex: sex ? whole(sex) : null,
    })

  for (const process of records(data.process_data)) addProcedure(user, found, process, process.file_id ?? '')

  keepCharges(1, found.id, data.charge_data)
  keepStaff(1, found.id, org, data.work_info)
  for (const { title, r_amount, r_date, remark } of records(data.receive_data)) {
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

function update(call: Call) {
  const { data } = call
  const { matter: found, rights, home } = matterOf(call, 1, call.id)
  if (data.degree !== undefined) {
    cases.update(found.id, { degree: whole(data.degree, { from: 1, to: 4 }) })
    return
  }
  if (data.cl_id !== undefined || data.link_pr !== undefined || data.link_cases !== undefined) refuse('功能建设中')
  rights.need(data.g_time ? 'fileCase' : data.ja_status ? 'closeCase' : 'editCase')
  if (data.case_name !== undefined && !data.case_name.trim()) refuse('案件名称不能为空')
  cases.update(found.id, {
    ...caseFields(data),
    ...(data.case_name && { case_name: data.case_name }),
    ...(data.custom_fields && { custom: { ...found.custom, ...customValues(1, home, data.custom_fields) } }),
    ...(data.g_time ? { g_status: 3 } : data.ja_status ? { g_status: 2 } : {}),
  })
  touch(1, found.id)
  return told('保存成功')
}

export default answers(case1, {
  list: clients((call) => listMatters(1, call)),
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
  detail: clients((call) => recordOf(matterOf(call, 1, call.id))),
  save: { update },
  del(call) {
    for (const code of list(call.data.codes)) {
      const found = matterOf(call, 1, code)
      found.rights.need('delCase')
      removeMatter(found)
    }
    return told('删除成功')
  },
  caseSearchName: (call) => similar(1, call),
  getProcessMap(call) {
    const org = call.data.case_id ? matterOf(call, 1, call.data.case_id).home : call.org
    return { ...processMap(), reviewrule_arr: rulesOf(org).map(({ id, name }) => ({ id, name })), ...applySwitches(org) }
  },
  getProcess(call) {
    const { id: cid } = matterOf(call, 1).matter
    return { process: caseProcesses.all({ cid }).map(shownProcedure), judge: undertakers.all({ cid }) }
  },
  caseProcessEdit: (call) => ({ process: shownProcedure(procedureOf(call, call.data.related_process_id ?? '').record) }),
  postProcess: (call) => told('保存成功', storeProcedure(call)),
  postProcessApply(call) {
    requestProcedure(call)
    return told('申请已提交')
  },
  putProcess(call) {
    changeProcedure(call)
    return told('保存成功')
  },
  delProcess(call) {
    removeProcedure(call)
    return told('删除成功')
  },
  getLaworg: authoritiesIn,
  getMycases: (call) => namesHere(1, call).map(({ id, name }) => ({ id, case_name: name })),
  caseClient: (call) => namesHere(3, call),
  getRelatedMembers: ({ org }) =>
    colleagues(org).map((colleague) => ({ uid: colleague.id, real_name: colleague.real_name, img_path: profile(colleague).img_path })),
  caseSummary: (call) => ({ recent_kt: comingHearings(call, call.data.type === '2') }),
  caseAnalytics: caseFigures,
})
