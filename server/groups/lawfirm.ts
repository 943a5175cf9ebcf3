import { lawfirm } from '../../src/api/groups/lawfirm.ts'
import { caseRequestHandlers, saveApprovalSettings } from '../approvals/caseRequests.ts'
import { CHANGED_REQUEST_MESSAGE, changeStatus, decideStep } from '../approvals/engine.ts'
import { feesOf } from '../approvals/fees.ts'
import { changeFiling, createFiling, decidingOrg, filingDetail, filingEditForm, filingForm } from '../approvals/filingForm.ts'
import { conflictingFilings, filings, numberPart, numberParts, saveNumberPart } from '../approvals/filings.ts'
import { removalHandler } from '../approvals/forms.ts'
import { listFilings, listParties, listRequests, listSteps } from '../approvals/lists.ts'
import { requestOf, requests, resultTexts, STEP_FILES, steps } from '../approvals/requests.ts'
import { ruleHandlers } from '../approvals/rules.ts'
import { defineRoutes, forClients, withMessage } from '../call.ts'
import { files } from '../files/files.ts'
import { matterOf } from '../matters/access/door.ts'
import { orgActivity } from '../matters/log/orgActivity.ts'
import { saveCharges } from '../money/charges.ts'
import { orgChoices } from '../money/space.ts'
import { memberCountOf } from '../organisation/colleagues.ts'
import { joinOrg } from '../organisation/invitations.ts'
import { changeRoles, memberByNumber, memberForm, removeMember, roleChoices, saveMember } from '../organisation/members.ts'
import { mainOrgOf } from '../organisation/orgs.ts'
import { rightsIn } from '../organisation/spaces.ts'
import { departmentHandlers, renameOrg } from '../organisation/structure.ts'
import { toProfile } from '../people/accounts.ts'
import { readList } from '../readers.ts'
import { refuse } from '../refusal.ts'

export default defineRoutes(lawfirm, {
  look: ({ org, rights }) => ({
    ...org,
    ...Object.fromEntries(numberParts.map((part) => [part, numberPart(mainOrgOf(org).id, part)])),
    members_count: memberCountOf(org),
    isAdmin: rights.manages,
  }),
  save: {
    update(call) {
      const { data, user, org } = call
      const parts = numberParts.filter((part) => data[part])
      if (data.name !== undefined) renameOrg(call, data.name)
      else if (parts.length) {
        if (!rightsIn(user, mainOrgOf(org)).sees('process')) refuse('无权限操作！')
        for (const part of parts) saveNumberPart(mainOrgOf(org).id, part, data[part]!)
      } else {
        if (!rightsIn(user, mainOrgOf(org)).sees('approvalSetting')) refuse('无权限操作！')
        if (!saveApprovalSettings(org, data)) refuse('功能建设中')
      }
      return withMessage('保存成功', { user_info: toProfile(user) })
    },
  },
  addMember: forClients(joinOrg),
  roleAuth: roleChoices,
  editMember: changeRoles,
  deleteMember: (call) => removeMember(call, memberByNumber(call, call.data.member_id)),
  memberEdit: memberForm,
  memberSave: saveMember,
  teamLog: orgActivity,
  ...departmentHandlers,
  getCharge: forClients((call) => {
    const { entries, record } = feesOf(call)
    return { charge_data: entries, case_data: record, project_data: record, firmcase_data: record }
  }),
  saveCharge(call) {
    const owner = feesOf(call)
    owner.save(call.data)
    if (call.data.charge_data !== undefined) saveCharges(owner.linkType, owner.id, call.data.charge_data)
    return withMessage('保存成功')
  },
  checkConflict: (call) => ({ case_conflict_arr: conflictingFilings(readList(call.data.privyc_names), decidingOrg(call)) }),
  getFirmcaseCode(call) {
    const { type, matter } = matterOf(call)
    return { code: filings.find({ linktype: type, linkid: matter.id, latest: 1 })?.code ?? '' }
  },
  firmcaseCreate: filingForm,
  firmcaseLook: filingDetail,
  firmcaseEdit: filingEditForm,
  firmcaseSave: {
    create: createFiling,
    update(call) {
      if (Object.keys(call.data).join() !== 'status') return changeFiling(call)
      changeStatus(call, 1)
      return withMessage('操作成功')
    },
  },
  firmcaseDelete: removalHandler(1),
  firmcaseList: listFilings,
  firmPrinvyList: listParties,
  orgFilters: orgChoices,
  firmapply: listRequests,
  firmapproval: listSteps,
  firmapprovalLook(call) {
    const step = steps.get(call.id) ?? refuse(CHANGED_REQUEST_MESSAGE)
    const request = requestOf(call, requests.get(step.request_id)!.kind, step.request_id)
    return {
      data: { ...step, result_text: resultTexts[step.result], code: request.code, title: request.title },
      file_list: files.all({ file_type: 'firmfile', linktype: STEP_FILES, linkid: step.id }),
    }
  },
  firmapprovalPass(call) {
    decideStep(call)
    return withMessage('操作成功')
  },
  ...ruleHandlers,
  ...caseRequestHandlers,
  firmcasedoneDelete: removalHandler(8),
  firmcasearchiveDelete: removalHandler(9),
})
