import { type Call, withMessage } from '../call.ts'
import { logOrgActivity } from '../matters/log/log.ts'
import { colleaguesOf } from '../organisation/colleagues.ts'
import { mainOrgOf, type Org } from '../organisation/orgs.ts'
import { rightsOf } from '../organisation/rights.ts'
import { rightsIn } from '../organisation/spaces.ts'
import { users } from '../people/accounts.ts'
import { readIds, readInteger, readList, readRecords } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable } from '../storage/db.ts'
import { now } from '../time.ts'
import type { Level } from './requests.ts'

/** An approval process of an organisation: its levels decide one after the other. */
interface Rule {
  id: number
  org_id: number
  name: string
  remark: string
  process: { auditor: string; passLimit: number }[]
  /** Who wrote it. */
  user_id: number
  /** 1: forms no longer offer the rule, but open requests still follow it. */
  stopped: number
  updated_at: string
}
export const rules = defineTable<Rule>(
  'rules',
  { org_id: 'integer', name: 'text', remark: 'text', process: 'json', user_id: 'integer', stopped: 'integer', updated_at: 'text' },
  ['org_id'],
)

const isOffered = ({ stopped }: Rule) => !stopped
export const rulesOf = (org: Org) => rules.all({ org_id: mainOrgOf(org).id }).filter(isOffered)
export const ruleChoices = (org: Org) => rulesOf(org).map(({ id, name }) => ({ id, name }))

/** The id of the rule that a form has chosen. The stored rule, `previousId`, stays valid after it was stopped. */
export function readRuleId(org: Org, id: string | undefined, previousId = 0): number {
  const rule = rules.get(id ?? '')
  if (rule && rule.id === previousId) return previousId
  if (rule?.org_id !== mainOrgOf(org).id) refuse('审批流程不能为空')
  return isOffered(rule!) ? rule!.id : refuse('该审批流程已停用，请重新选择')
}

/** The levels of a rule. Without approvers there is one level, in which any manager of the organisation can decide. */
export function levelsOf(org: Org, rule_id: number): Level[] {
  const levels = (rules.get(rule_id)?.process ?? [])
    .map(({ auditor, passLimit }) => ({ auditors: readList(auditor).map(Number), passLimit }))
    .filter(({ auditors }) => auditors.length)
    .map(({ auditors, passLimit }) => ({ auditors, passLimit: Math.min(auditors.length, Math.max(1, Number(passLimit) || 1)) }))
  if (levels.length) return levels
  const managers = colleaguesOf(org).filter(({ role }) => rightsOf(role).manages)
  return [{ auditors: managers.map(({ id }) => id), passLimit: 1 }]
}

const requestedRule = ({ id, org }: Call) => {
  const rule = rules.get(id)
  return rule?.org_id === mainOrgOf(org).id ? rule! : refuse('审批流程不存在')
}

/** Departments use the rules of their organisation, so the user's rights there count. */
const rightsInMainOrg = ({ user, org }: Call) => rightsIn(user, mainOrgOf(org))

export const ruleHandlers = {
  processList: ({ org }: Call) =>
    rulesOf(org)
      .reverse()
      .map(({ id, name, remark, updated_at, user_id }) => ({
        id,
        name,
        remark,
        updated_at,
        real_name: users.get(user_id ?? 0)?.real_name ?? '',
      })),
  processDetail(call: Call) {
    const { id, name, remark, process } = requestedRule(call)
    return {
      id,
      name,
      remark,
      process_arr: process.map(({ auditor, passLimit }, at) => ({
        node: at + 1,
        passLimit,
        auditor,
        auditor_arr: readList(auditor).flatMap((uid) => {
          const user = users.get(uid)
          return user ? [{ uid: user.id, real_name: user.real_name, img_path: user.img_path }] : []
        }),
      })),
    }
  },
  processSave: {
    create(call: Call) {
      const rights = rightsInMainOrg(call)
      if (!rights.may('addReviewrule')) rights.need('editReviewrule')
      const { id, name } = rules.insert({ ...readRule(call), org_id: mainOrgOf(call.org).id, user_id: call.user.id, stopped: 0 })
      logOrgActivity(call, `新增了审批流程${name}`)
      return withMessage('保存成功', { id })
    },
    update(call: Call) {
      rightsInMainOrg(call).need('editReviewrule')
      const previousRule = requestedRule(call)
      if (!isOffered(previousRule)) refuse('该审批流程已停用')
      rules.update(previousRule.id, readRule(call, previousRule))
      logOrgActivity(call, `修改了审批流程${previousRule.name}`)
      return withMessage('保存成功')
    },
  },
  processDelete(call: Call) {
    rightsInMainOrg(call).need('editReviewrule')
    const { id, name } = requestedRule(call)
    rules.update(id, { stopped: 1 })
    logOrgActivity(call, `停用了审批流程${name}`)
    return withMessage('已停用')
  },
}

/** Reads a rule from a request; fields not in the request keep their value. */
function readRule({ data, org }: Call, previousRule?: Rule) {
  const { name = previousRule?.name ?? '', remark = previousRule?.remark ?? '' } = data
  if (!name.trim()) refuse('流程名称不能为空')
  const process = previousRule && data.process === undefined ? previousRule.process : readLevels(data.process, org)
  return { name: name.trim(), remark, process, updated_at: now() }
}
function readLevels(text: string | undefined, org: Org): Rule['process'] {
  const colleagueIds = new Set(colleaguesOf(org).map(({ id }) => id))
  return readRecords(text).map(({ auditor, passLimit }) => {
    const approvers = readIds(auditor)
    if (approvers.some((uid) => !colleagueIds.has(uid))) refuse('审批人不属于本组织')
    return { auditor: approvers.join(), passLimit: readInteger(passLimit, { otherwise: 1 }) || 1 }
  })
}
