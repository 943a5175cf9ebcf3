import { case1 } from '../../src/api/groups/case1.ts'
import { approvalSettingsOf } from '../approvals/caseRequests.ts'
import { ruleChoices } from '../approvals/rules.ts'
import { defineRoutes, forClients, withMessage } from '../call.ts'
import { matterOf, removeMatter } from '../matters/access/door.ts'
import { redactForClients } from '../matters/access/redactForClients.ts'
import { matterChoicesForForm, matterChoicesOf } from '../matters/access/scope.ts'
import { caseProcedures, IS_EFFECTIVE, procedureOf } from '../matters/caseParts.ts'
import { createCase } from '../matters/cases/create.ts'
import { caseForm, updateCase } from '../matters/cases/edit.ts'
import { listLinkedCases } from '../matters/cases/links.ts'
import { authoritiesIn } from '../matters/court/authorities.ts'
import { comingHearings } from '../matters/court/hearings.ts'
import { changeProcedure, createProcedure, removeProcedure, requestProcedure, toProcedureRow } from '../matters/court/procedures.ts'
import { undertakerRecords } from '../matters/court/undertakers.ts'
import { detailsFor } from '../matters/details.ts'
import { caseFigures } from '../matters/figures.ts'
import { closingStates, processMap } from '../matters/forms/caseKinds.ts'
import { definitionsFor, tagsFor } from '../matters/forms/customFields.ts'
import { saveDegree } from '../matters/forms/matterForms.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { listMatters, similarMatters } from '../matters/matterList.ts'
import { moneyOverview } from '../money/money.ts'
import { canSeeReceivablesOf, moneyOf } from '../money/scope.ts'
import { peopleChoices } from '../organisation/colleagues.ts'
import { readList } from '../readers.ts'

export default defineRoutes(case1, {
  list: forClients((call) => listMatters(1, call)),
  create: ({ org }) => ({
    custom_fields: definitionsFor(1, org),
    custom_fields_tags: tagsFor(1, org),
    ja_status_arr: closingStates,
    c_from: ['老客户介绍', '朋友推荐', '网络咨询', '律所分配'],
    team_lawyers: peopleChoices(org),
  }),
  store(call) {
    call.rights.need('addCase')
    return createCase(call)
  },
  detail: forClients((call) => detailsFor(call, 1)),
  edit: caseForm,
  save: { update: (call) => (call.data.degree === undefined ? updateCase(call) : saveDegree(call, matterOf(call, 1, call.id))) },
  del(call) {
    for (const code of readList(call.data.codes)) {
      const opened = matterOf(call, 1, code)
      opened.rights.need('delCase')
      logMatterActivity(call, opened, '删除了案件')
      removeMatter(opened)
    }
    return withMessage('删除成功')
  },
  getFeeCharts: forClients((call) => {
    const opened = matterOf(call)
    const figures = moneyOverview(moneyOf(opened, call.user))
    // Users who may not see money get "—": a 0 would read as if nothing were owed.
    if (!canSeeReceivablesOf(opened)) return Object.fromEntries(Object.keys(figures).map((name) => [name, '—']))
    const { yd_, ys_, ds_, kp_, ...staffFigures } = figures
    return { yd_, ys_, ds_, kp_, ...(opened.rights.role !== 'client' && staffFigures) }
  }),
  caseSearchName: (call) => similarMatters(1, call),
  getProcessMap: forClients((call) => {
    const { home, rights } = call.data.case_id ? matterOf(call, 1, call.data.case_id) : { home: call.org, rights: call.rights }
    return { ...processMap(), reviewrule_arr: rights.role === 'client' ? [] : ruleChoices(home), ...approvalSettingsOf(home) }
  }),
  getProcess: forClients((call) => {
    const { matter, rights } = matterOf(call, 1)
    const isClient = rights.role === 'client'
    const procedures = caseProcedures.all({ cid: matter.id }, isClient ? `AND ${IS_EFFECTIVE} ORDER BY id` : undefined)
    return {
      process: procedures.map((it) => ({
        ...toProcedureRow(isClient ? { ...it, from_audit: 0 } : it),
        is_own: rights.mayAsAuthor(it, call.user),
      })),
      judge: undertakerRecords.list(call).data.map((it) => redactForClients(rights, 'undertaker', it)),
    }
  }),
  caseProcessEdit: (call) => ({ process: toProcedureRow(procedureOf(call, call.data.related_process_id ?? '').record) }),
  postProcess: (call) => withMessage('保存成功', createProcedure(call)),
  postProcessApply(call) {
    return withMessage('申请已提交', { code: requestProcedure(call) })
  },
  putProcess(call) {
    changeProcedure(call)
    return withMessage('保存成功')
  },
  delProcess(call) {
    removeProcedure(call)
    return withMessage('删除成功')
  },
  getLaworg: authoritiesIn,
  // With `case_code` these are the cases that can be linked to that case.
  getMycases: (call) =>
    (call.data.case_code ? matterChoicesOf(matterOf(call, 1).home, 1, call) : matterChoicesForForm(1, call)).map(({ id, name, code }) => ({
      id,
      case_name: name,
      case_code: code,
    })),
  linkCase: forClients(listLinkedCases),
  caseClient: (call) => matterChoicesForForm(3, call),
  caseSummary: (call) => ({ recent_kt: comingHearings(call, call.data.type === '2') }),
  caseAnalytics: caseFigures,
})
