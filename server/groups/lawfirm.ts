import { lawfirm } from '../../src/api/groups/lawfirm.ts'
import { caseTypes } from '../../src/domain/matters/caseTypes.ts'
import { turnSwitches } from '../approvals/caseRequests.ts'
import { approvals, conflicts, decide, type Filing, file, filings, rulesOf, shown, statusTexts, submit } from '../approvals/filings.ts'
import { answers, type Call, refuse, told } from '../call.ts'
import { bindFiles } from '../files/files.ts'
import { workerRoles } from '../matters/caseKinds.ts'
import { parties } from '../matters/caseParts.ts'
import {
  type Case,
  cases,
  type Matter,
  type MatterType,
  matterByCode,
  matterLabel,
  mayOpen,
  type Project,
  projects,
  workers,
} from '../matters/matters.ts'
import { chargesOf, keepCharges } from '../money/charges.ts'
import { yuan } from '../money/money.ts'
import { fen } from '../numbers.ts'
import { pageOf } from '../paging.ts'
import { colleagues, orgs, profile, users, wholeOrg } from '../people/accounts.ts'

/** Filings of matters have charges of their own: 6 of a case, 7 of a project. */
const FILING = 5
const FILED_FILES = 1

function openedMatter({ user, org, rights }: Call, type: MatterType, code: string): Matter {
  const matter = matterByCode(type, code)
  if (!matter || !mayOpen(type, matter, user, org, rights)) refuse('抱歉，无权限查看')
  return matter
}

/** A filing is seen by its applicant, its approvers and those who see the whole firm. */
function openedFiling({ user, org, rights }: Call, code: string): Filing {
  const filing = filings.find({ code })
  const concerned = filing && (filing.add_uid === user.id || approvals.find({ filing_id: filing.id, lawyer_id: user.id }))
  if (!filing || !(concerned || (wholeOrg(org).includes(filing.org_id) && rights.may('viewOrgData')))) refuse('申请不存在或无权限查看')
  return filing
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
  const linktype = call.data.linktype === '1' ? 1 : 2
  const matter = openedMatter(call, linktype, call.data.code ?? '')
  const sides = linktype === 1 ? parties.all({ cid: matter.id }) : []
  const side = (type: number) => sides.filter((party) => party.type === type).map(({ id, name }) => ({ id, name }))
  const found = conflicts(
    sides.map(({ name }) => name),
    call.org,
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
    reviewrule_arr: rulesOf(call.org).map(({ id, name }) => ({ id, name })),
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
const chargeable = (type: number): 1 | 2 => (type === 1 || type === 2 ? type : refuse('案件或项目不存在'))

/** What a fee arrangement belongs to: a matter, or the filing of one. */
function charged(call: Call, linkType: number, code: string): Charged & { id: number } {
  if (linkType > FILING) {
    const filing = openedFiling(call, code)
    if (filing.linktype !== linkType - FILING) refuse('申请不存在或无权限查看')
    return {
      id: filing.id,
      entries: chargesOf(linkType, filing.id),
      record: { ...filing.form, id: filing.id, code: filing.code },
      keep(data) {
        if (filing.status) call.rights.need('editContract')
        const kept = ['c_amount', 'fee_subject', 'contract_amount', 'charge_desc', 'fee_mark', 'charge_data']
        filings.update(filing.id, {
          form: { ...filing.form, ...Object.fromEntries(kept.filter((key) => data[key] !== undefined).map((key) => [key, data[key]!])) },
        })
      },
    }
  }
  const type = chargeable(linkType)
  const matter = openedMatter(call, type, code)
  return {
    id: matter.id,
    entries: chargesOf(type, matter.id),
    record: { id: matter.id, ...feeFields(matter, (matter as Case).c_amount) },
    keep({ c_amount, w_fee, fee_subject, charge_desc, fee_mark }) {
      call.rights.need(type === 1 ? 'editCase' : 'editProject')
      const table = type === 1 ? cases : projects
      table.update(matter.id, { c_amount: fen(c_amount), w_fee: fen(w_fee), fee_subject, charge_desc, fee_mark })
    },
  }
}

export default answers(lawfirm, {
  look: ({ org, rights }) => ({ ...org, members_count: colleagues(org).length, isAdmin: rights.manages }),
  save: {
    update({ data, user, org, rights }) {
      if (!rights.sees('approvalSetting')) refuse('无权限操作！')
      if (!turnSwitches(org, data)) refuse('功能建设中')
      return told('保存成功', { user_info: profile(user) })
    },
  },
  getCharge(call) {
    const linkType = Number(call.data.link_type)
    const { entries, record } = charged(call, linkType, call.data.link_code ?? '')
    return { charge_data: entries, case_data: record, project_data: record, firmcase_data: record }
  },
  saveCharge(call) {
    const linkType = Number(call.data.link_type)
    const id = Number(call.data.link_id)
    const code = linkType > FILING ? filings.get(id)?.code : matterLabel(chargeable(linkType), id)?.code
    const owner = charged(call, linkType, code ?? '')
    owner.keep(call.data)
    keepCharges(linkType, owner.id, call.data.charge_data)
    return told('保存成功')
  },
  checkConflict: ({ data, org }) => ({ case_conflict_arr: conflicts((data.privyc_names ?? '').split(','), org) }),
  getFirmcaseCode: ({ data }) => ({
    code: filings.find({ linktype: Number(data.linktype) as MatterType, linkid: Number(data.linkid), latest: 1 })?.code ?? '',
  }),
  firmcaseCreate: filingForm,
  firmcaseSave: {
    create(call) {
      const linktype = chargeable(Number(call.data.linktype))
      call.rights.need(linktype === 1 ? 'caseApply' : 'ProjectApply')
      openedMatter(call, linktype, matterLabel(linktype, Number(call.data.linkid))?.code ?? '')
      const filing = file(call)
      keepCharges(linktype + FILING, filing.id, call.data.charge_data)
      const attached: { file_id: number }[] = JSON.parse(call.data.file_datas || '[]')
      bindFiles(call.user, attached.map(({ file_id }) => file_id).join(), {
        file_type: 'firmfile',
        linktype: FILED_FILES,
        linkid: filing.id,
      })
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
      return told('操作成功')
    },
  },
  firmcaseList(call) {
    const { data, user, org, rights } = call
    const here = filings
      .all({ org_id: wholeOrg(org)[0] }, 'ORDER BY id DESC')
      .filter(({ add_uid }) => add_uid === user.id || rights.may('viewOrgData'))
    const row = (filing: Filing) => ({ ...shown(filing), contract_amount: filing.form.contract_amount, assit_text: filing.form.assit })
    // Request forms take the user's approved filings as they are.
    if (data.status !== undefined && data.add_uid !== undefined) {
      return here.filter(({ status, add_uid }) => status === Number(data.status) && add_uid === Number(data.add_uid)).map(row)
    }
    const { keyword = '' } = JSON.parse(data.sdata || '{}')
    return pageOf(here.filter(({ form }) => (form.case_name ?? '').includes(keyword)).map(row), data)
  },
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
