import { lawfirm } from '../../src/api/groups/lawfirm.ts'
import { caseTypes } from '../../src/domain/matters/caseTypes.ts'
import { turnSwitches } from '../approvals/caseRequests.ts'
import {
  approvals,
  conflicts,
  decide,
  FILED_FILES,
  type Filing,
  file,
  filings,
  kindWords,
  mayReadFiling,
  rulesOf,
  shown,
  statusTexts,
  submit,
} from '../approvals/filings.ts'
import { answers, type Call, clients, refuse, told } from '../call.ts'
import { holding } from '../db.ts'
import { bindFiles } from '../files/files.ts'
import { workerRoles } from '../matters/caseKinds.ts'
import { parties } from '../matters/caseParts.ts'
import { matterOf, type Opened } from '../matters/door.ts'
import { logged } from '../matters/log.ts'
import { type Case, cases, type Matter, matterLabel, type Project, projects, workers } from '../matters/matters.ts'
import { orgActivity } from '../matters/orgActivity.ts'
import { chargesOf, FILING, keepCharges } from '../money/charges.ts'
import { yuan } from '../money/money.ts'
import { moneyRight, orgChoices } from '../money/scope.ts'
import { pageFrom, pageOf } from '../paging.ts'
import { colleagues, headOf, orgs, profile, rightsIn, users } from '../people/accounts.ts'
import { join } from '../people/invitations.ts'
import { changeRoles, memberForm, numbered, removeMember, roleChoices, saveMember } from '../people/members.ts'
import { departmentHandlers, rename } from '../people/organisations.ts'
import { fen, record, records, whole } from '../readers.ts'

function openedFiling({ user }: Call, code: string): Filing {
  const filing = filings.find({ code })
  return filing && mayReadFiling(filing, user) ? filing : refuse('申请不存在或无权限查看')
}

const feeFields = ({ fee_subject, charge_desc, fee_mark, w_fee }: Matter, c_amount: number) => ({
  fee_subject: fee_subject ?? '',
  charge_desc: charge_desc ?? '',
  fee_mark: fee_mark ?? '',
  c_amount: yuan(c_amount ?? 0),
  w_fee: yuan(w_fee ?? 0),
})

/** Who leads and who helps, with names and ids joined by commas; those who only look on are left out. */
function staffOf(type: 1 | 2, matter_id: number) {
  const [hosts, helpers] = workerRoles[type]!.map(({ role_id }) => {
    const ids = workers.all({ type, matter_id, role_id }).map(({ user_id }) => user_id)
    return { ids: ids.join(), names: ids.map((id) => users.get(id)?.real_name).join() }
  })
  return { host: hosts!.names, host_id: hosts!.ids, assit: helpers!.names || '无', assit_id: helpers!.ids }
}

function filingForm(call: Call) {
  const { type: linktype, matter, home } = chargeable(call)
  const sides = linktype === 1 ? parties.all({ cid: matter.id }) : []
  const side = (type: number) => sides.filter((party) => party.type === type).map(({ id, name }) => ({ id, name }))
  const found = conflicts(
    sides.map(({ name }) => name),
    home,
    linktype === 1 ? matter.id : undefined,
  ).filter((other) => sides.some((party) => party.name === other.name && party.type !== other.type))
  const { c_amount } = matter as Case & Project
  const kind =
    linktype === 1
      ? { type: (matter as Case).type, type_text: caseTypes[(matter as Case).type], anyou: (matter as Case).anyou }
      : { pr_type: (matter as Project).pr_type_text, pr_type_text: (matter as Project).pr_type_text }
  return {
    link_info: {
      case_name: matterLabel(linktype, matter.id)!.name,
      ...kind,
      ...staffOf(linktype, matter.id),
      ...feeFields(matter, c_amount),
      remark: '',
      plist_c: side(1),
      plist_d: side(2),
    },
    extent_arr: ['重大疑难案件', '群体性案件', '涉外案件', '法律援助', '涉及敏感事项'],
    reviewrule_arr: rulesOf(home).map(({ id, name }) => ({ id, name })),
    conflict_status: found.length ? 1 : 0,
    conflict_status_text: found.length ? `发现${found.length}条可能的利益冲突` : '未发现利益冲突',
  }
}

interface Charged {
  entries: object[]
  record: object
  keep(data: Record<string, string>): void
}

/** Only cases and projects are charged for and filed. */
function chargeable(call: Call): Opened<1 | 2> {
  const found = matterOf(call)
  return found.type === 3 ? refuse('案件或项目不存在') : (found as Opened<1 | 2>)
}

/** What a fee arrangement belongs to: a matter, or the filing of one. */
function charged(call: Call): Charged & { id: number; linkType: number } {
  const { link_type, link_code, link_id = '' } = call.data
  const linkType = whole(link_type)
  if (linkType > FILING) {
    const filing = openedFiling(call, link_code ?? filings.get(link_id)?.code ?? '')
    if (filing.linktype !== linkType - FILING) refuse('申请不存在或无权限查看')
    return {
      id: filing.id,
      linkType,
      entries: chargesOf(linkType, filing.id),
      record: { ...filing.form, id: filing.id, code: filing.code },
      keep(data) {
        // A draft is its author's; what has been handed in needs the right to it.
        if (filing.status || filing.add_uid !== call.user.id) rightsIn(call.user, orgs.get(filing.org_id)!).need('editContract')
        const kept = ['c_amount', 'fee_subject', 'contract_amount', 'charge_desc', 'fee_mark', 'charge_data']
        filings.update(filing.id, {
          form: { ...filing.form, ...Object.fromEntries(kept.filter((key) => data[key] !== undefined).map((key) => [key, data[key]!])) },
        })
      },
    }
  }
  const opened = chargeable(call)
  const { type, matter, rights } = opened
  return {
    id: matter.id,
    linkType: type,
    entries: chargesOf(type, matter.id),
    record: { id: matter.id, ...feeFields(matter, (matter as Case).c_amount) },
    keep({ c_amount, w_fee, fee_subject, charge_desc, fee_mark }) {
      rights.need(type === 1 ? 'editCaseBasic' : 'editProjectBasic')
      rights.need(moneyRight('add', type, 'Receive'))
      const table = type === 1 ? cases : projects
      const amounts = { ...(c_amount !== undefined && { c_amount: fen(c_amount) }), ...(w_fee !== undefined && { w_fee: fen(w_fee) }) }
      table.update(matter.id, { ...amounts, fee_subject, charge_desc, fee_mark })
      logged(call, opened, '修改了收费信息')
    },
  }
}

export default answers(lawfirm, {
  look: ({ org, rights }) => ({ ...org, members_count: colleagues(org).length, isAdmin: rights.manages }),
  save: {
    update(call) {
      const { data, user, org } = call
      if (data.name !== undefined) {
        rename(call, data.name)
        return told('保存成功', { user_info: profile(user) })
      }
      if (!rightsIn(user, headOf(org)).sees('approvalSetting')) refuse('无权限操作！')
      if (!turnSwitches(org, data)) refuse('功能建设中')
      return told('保存成功', { user_info: profile(user) })
    },
  },
  addMember: clients(join),
  roleAuth: roleChoices,
  editMember: changeRoles,
  deleteMember: (call) => removeMember(call, numbered(call, call.data.member_id)),
  memberEdit: memberForm,
  memberSave: saveMember,
  teamLog: orgActivity,
  ...departmentHandlers,
  getCharge: clients((call) => {
    const { entries, record } = charged(call)
    return { charge_data: entries, case_data: record, project_data: record, firmcase_data: record }
  }),
  saveCharge(call) {
    const owner = charged(call)
    owner.keep(call.data)
    if (call.data.charge_data !== undefined) keepCharges(owner.linkType, owner.id, call.data.charge_data)
    return told('保存成功')
  },
  checkConflict: ({ data, org }) => ({ case_conflict_arr: conflicts((data.privyc_names ?? '').split(','), org) }),
  getFirmcaseCode(call) {
    const { type, matter } = matterOf(call)
    return { code: filings.find({ linktype: type, linkid: matter.id, latest: 1 })?.code ?? '' }
  },
  firmcaseCreate: filingForm,
  firmcaseSave: {
    create(call) {
      const found = chargeable(call)
      found.rights.need(found.type === 1 ? 'caseApply' : 'ProjectApply')
      const filing = file(call, found)
      keepCharges(found.type + FILING, filing.id, call.data.charge_data)
      const attached = records(call.data.file_datas)
      bindFiles(call.user, attached.map(({ file_id }) => file_id).join(), {
        file_type: 'firmfile',
        linktype: FILED_FILES,
        linkid: filing.id,
      })
      logged(call, found, `${filing.status ? '提交' : '起草'}了律所${kindWords[found.type]}申请`)
      return told(filing.status ? '申请已提交' : '草稿已保存', { code: filing.code })
    },
    update(call) {
      const filing = filings.get(call.id)
      if (filing?.add_uid !== call.user.id) refuse('申请不存在或无权限操作')
      if (call.data.status === '1' && filing.status === 0) submit(filing, call.user)
      else if (call.data.status === '0' && filing.status === 1) {
        approvals.remove({ filing_id: filing.id, result: 0 })
        filings.update(filing.id, { status: 0 })
      } else refuse(`当前状态：${statusTexts[filing.status]}，无法操作`)
      const matter = { type: filing.linktype, matter: { id: filing.linkid } }
      logged(call, matter, `${filing.status ? '撤回' : '提交'}了律所${kindWords[filing.linktype]}申请`)
      return told('操作成功')
    },
  },
  firmcaseList({ data, user, org }) {
    const listed = (filing: Filing) => ({ ...shown(filing), contract_amount: filing.form.contract_amount, assit_text: filing.form.assit })
    const { id: org_id } = headOf(org)
    const seesAll = rightsIn(user, headOf(org)).may('viewOrgData')
    // Request forms take the user's approved filings as they are.
    if (data.status !== undefined && data.add_uid !== undefined) {
      const add_uid = whole(data.add_uid)
      if (add_uid !== user.id && !seesAll) return []
      return filings.all({ org_id, add_uid, status: Number(data.status) }, 'ORDER BY id DESC LIMIT 500').map(listed)
    }
    const where: { text: string; value: string | number }[] = [{ text: 'org_id = ?', value: org_id }]
    if (!seesAll) where.push({ text: 'add_uid = ?', value: user.id })
    const { keyword } = record(data.sdata)
    if (keyword) where.push({ text: `json_extract(form, '$.case_name') LIKE ? ESCAPE '\\'`, value: holding(keyword) })
    const text = where.map((it) => it.text).join(' AND ')
    return pageFrom(filings, { text, values: where.map(({ value }) => value), order: 'id DESC' }, data, listed)
  },
  orgFilters: orgChoices,
  firmapproval({ data, user }) {
    const own = approvals.all({ lawyer_id: user.id, result: 0 }, 'ORDER BY id DESC')
    const rows = own.flatMap(({ id, filing_id, level, result }) => {
      const filing = filings.get(filing_id)
      return filing?.status === 1 && filing.level === level
        ? [{ ...shown(filing), id, result, org_name: orgs.get(filing.org_id)?.name }]
        : []
    })
    return pageOf(rows, data)
  },
  firmapprovalPass(call) {
    decide(call)
    return told('操作成功')
  },
})
