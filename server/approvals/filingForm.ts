import { caseTypes } from '../../src/domain/matters/caseTypes.ts'
import { type Call, withMessage } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import type { Party } from '../matters/caseParts.ts'
import { workerRoles } from '../matters/forms/caseKinds.ts'
import { type Case, matterByCode, matterLabel, type Project, workers } from '../matters/matters.ts'
import { FILING_OFFSET, saveCharges } from '../money/charges.ts'
import { type Org, orgs } from '../organisation/orgs.ts'
import { isStaff, rightsIn } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { isOn } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { now } from '../time.ts'
import { applyStatus, finishRequestChange, logRequestActivity } from './engine.ts'
import { caseOrProjectOf, checkFees, feeFields } from './fees.ts'
import {
  clearLatestFiling,
  copyParties,
  filings,
  filingWord,
  findConflicts,
  hasChanges,
  partiesOfMatter,
  toFilingDetails,
  toPartyRows,
} from './filings.ts'
import { createRequest } from './newRequest.ts'
import { allowedRequestActions, needEditable, requestOf, statusTexts } from './requests.ts'
import { readRuleId, ruleChoices, rules } from './rules.ts'

/** Names and ids of the hosts and the helpers, joined by commas. Observers are left out. */
function staffOf(type: 1 | 2, matter_id: number) {
  const [hosts, helpers] = workerRoles[type]!.map(({ role_id }) => {
    const ids = workers.all({ type, matter_id, role_id }).map(({ user_id }) => user_id)
    return { ids: ids.join(), names: ids.map((id) => users.get(id)?.real_name).join() }
  })
  return { host: hosts!.names, host_id: hosts!.ids, assit: helpers!.names || '无', assit_id: helpers!.ids }
}

const applyRight = { 1: 'caseApply', 2: 'ProjectApply' }

/** The organisation that decides about the filing or matter with the `code` in the request; without a code, the current one. */
export function decidingOrg(call: Call): Org {
  const { code } = call.data
  if (!code) return call.org
  const home = filings.find({ code })
    ? orgs.get(requestOf(call, 1, code).org_id)!
    : matterOf(call, matterByCode(1, code) ? 1 : 2, code).home
  return isStaff(call.user, home) ? home : refuse('抱歉，无权限查看')
}

const extents = ['重大疑难案件', '群体性案件', '涉外案件', '法律援助', '涉及敏感事项']

/** Searches the firm's other filings for these parties. It is a possible conflict if a party stands on the other side there. */
function findConflictStatus(parties: Pick<Party, 'name' | 'type'>[], home: Org, isOwn: (id: number) => boolean) {
  const names = parties.map(({ name }) => name)
  const sameNamedParties = findConflicts(names, home).filter(({ id }) => !isOwn(id))
  const opposingParties = sameNamedParties.filter((other) =>
    parties.some((party) => other.name.includes(party.name) && party.type !== other.type),
  )
  const filingCount = new Set(opposingParties.map(({ id }) => id)).size
  if (filingCount) return { conflict_status: 1, conflict_status_text: `发现${filingCount}条可能的利益冲突` }
  if (sameNamedParties.length) return { conflict_status: 2, conflict_status_text: '有同名当事人，请核对' }
  return { conflict_status: 0, conflict_status_text: '未发现利益冲突' }
}

/** Everything that a new filing takes over from its matter. */
export function filingForm(call: Call) {
  const { type: linktype, matter, home, rights } = caseOrProjectOf(call)
  rights.need(applyRight[linktype])
  const parties = partiesOfMatter(linktype, matter.id)
  const partiesOnSide = (type: number) => parties.filter((party) => party.type === type).map(({ id, name }) => ({ id, name }))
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
      plist_c: partiesOnSide(1),
      plist_d: partiesOnSide(2),
    },
    extent_arr: extents,
    reviewrule_arr: ruleChoices(home),
    ...findConflictStatus(parties, home, (id) => !!filings.find({ id, linktype, linkid: matter.id })),
  }
}

const OPEN_STATUSES = [0, 1, 2]
const formFields =
  'anyou host host_id assit assit_id c_amount fee_subject charge_desc fee_mark remark type contract_amount conflict_status extent'.split(
    ' ',
  )

/** Stores a filing for a matter that has none, or only a refused one. */
export function createFiling(call: Call) {
  const { data } = call
  checkFees(data)
  const opened = caseOrProjectOf(call)
  const { type: linktype, matter, home, rights } = opened
  rights.need(applyRight[linktype])
  const previousFiling = filings.find({ linktype, linkid: matter.id, latest: 1 })
  if (previousFiling && OPEN_STATUSES.includes(previousFiling.status))
    refuse(`该${linktype === 1 ? '案件' : '项目'}已有${filingWord[linktype]}申请，当前状态：${statusTexts[previousFiling.status]}`)
  clearLatestFiling(linktype, matter.id)
  const filing = createRequest(call, 1, home, {
    linktype,
    linkid: matter.id,
    latest: 1,
    wa_time: now(),
    firm_anhao: '',
    la_time: '',
    title: data.case_name?.trim() || matterLabel(linktype, matter.id)!.name,
    form: Object.fromEntries(formFields.flatMap((name) => (data[name] === undefined ? [] : [[name, data[name]]]))),
  })
  copyParties(filing)
  saveCharges(linktype + FILING_OFFSET, filing.id, data.charge_data)
  const updatedFiling = applyStatus(call, filing, data.status, true)
  logRequestActivity(call, updatedFiling, updatedFiling.status ? '提交了' : '起草了')
  return withMessage(updatedFiling.status ? '申请已提交' : '草稿已保存', { code: filing.code })
}

/** Locks or unlocks a filing with `is_lock`; else changes the fields in the request and submits or withdraws the filing. */
export function changeFiling(call: Call) {
  const { data, user } = call
  const filing = requestOf(call, 1, call.id)
  const home = orgs.get(filing.org_id)!
  if (data.is_lock !== undefined) {
    rightsIn(user, home).need('editContract')
    filings.update(filing.id, { is_lock: isOn(data.is_lock) ? 1 : 0 })
    return withMessage('操作成功')
  }
  needEditable(call, filing)
  const form = Object.fromEntries(['extent', 'remark'].flatMap((name) => (data[name] === undefined ? [] : [[name, data[name]!]])))
  filings.update(filing.id, {
    ...(data.case_name?.trim() && { title: data.case_name.trim() }),
    ...(data.rule_id && { rule_id: readRuleId(home, data.rule_id, filing.rule_id) }),
    form: { ...filing.form, ...form },
    updated_at: now(),
  })
  if (hasChanges(data)) finishRequestChange(call, filing, data.status)
  return withMessage('保存成功')
}

/** The filing as its own page shows it. */
export function filingDetail(call: Call) {
  const filing = requestOf(call, 1, call.id)
  const { linktype, linkid, rule_id } = filing
  const matter = linktype ? matterLabel(linktype, linkid) : undefined
  const firmprivyc_list = toPartyRows(filing)
  return {
    case_data: {
      ...toFilingDetails(filing),
      ...allowedRequestActions(filing, call.user),
      // Searched again: other filings may have been added or deleted since this filing was stored.
      ...findConflictStatus(firmprivyc_list, orgs.get(filing.org_id)!, (id) => id === filing.id),
      rule_id_text: rules.get(rule_id)?.name ?? '',
      ...(matter && { linkinfo: { name: matter.name, code: matter.code } }),
      firmprivyc_list,
    },
  }
}
export const filingEditForm = (call: Call) => {
  const filing = requestOf(call, 1, call.id)
  return { case_info: toFilingDetails(filing), extent_arr: extents, reviewrule_arr: ruleChoices(orgs.get(filing.org_id)!) }
}
