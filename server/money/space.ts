import type { Call } from '../call.ts'
import type { MatterType } from '../matters/matters.ts'
import { orgIdsWithin, orgs } from '../organisation/orgs.ts'
import { rightsOf } from '../organisation/rights.ts'
import { roleIn } from '../organisation/spaces.ts'
import type { User } from '../people/accounts.ts'
import { readList } from '../readers.ts'
import { allOf, type Condition, inOrgs, oneOf } from '../storage/db.ts'
import { type MoneyPart, recordsWhereMatter } from './scope.ts'

/** Pages that show each list of a space's money. The right to see one of them opens the list. */
const pages = {
  receivables: ['receivables', 'receiptsMy'],
  instalments: ['receivablesRecord', 'receivablesPlan', 'receiptsMy'],
  expenses: ['expense', 'expenseMy'],
  flow: ['fundflow', 'reportMyfundflow'],
}
export const canOpenList = ({ rights }: Pick<Call, 'rights'>, list: keyof typeof pages) => pages[list].some((page) => rights.sees(page))
/** Whether the user may see money in this space. */
export const canSeeMoney = ({ rights }: Pick<Call, 'rights'>) =>
  Object.values(pages).some((names) => names.some((page) => rights.sees(page)))

/** The organisations to choose from in the lists of the money: the own one and its departments. */
export const orgChoices = ({ org }: Pick<Call, 'org'>) => orgIdsWithin(org).map((id) => ({ id, name: orgs.get(id)!.name }))

/** Ids of the organisations in `select_org_id`, each with its departments; `allowedOrgIds` if the request names none. */
export function requestedOrgIds({ org, data }: Pick<Call, 'org' | 'data'>, allowedOrgIds = orgIdsWithin(org)): number[] {
  const selectedOrgIds = readList(data.select_org_id).map(Number)
  if (!selectedOrgIds.length) return allowedOrgIds
  // An organisation chosen together with one of its departments does not include the other departments.
  const orgIdsWithDepartments = selectedOrgIds.filter((id) => !selectedOrgIds.some((other) => orgs.get(other)?.pid === id))
  return allowedOrgIds.filter((id) => selectedOrgIds.includes(id) || orgIdsWithDepartments.includes(orgs.get(id)!.pid))
}

const handledMatters = (type: MatterType, user_id: number): Condition => ({
  text: 'user_id = ? OR id IN (SELECT matter_id FROM workers WHERE type = ? AND user_id = ?)',
  values: [user_id, type, user_id],
})
/** The user works on the matter, or has recorded it. */
export const handledBy = (user_id: number) => recordsWhereMatter((type) => allOf(handledMatters(type, user_id)))
/** The user collects a part of the receivable. */
export const collectedBy = (user_id: number): Condition => ({
  text: 'receivables.id IN (SELECT receivable_id FROM instalments WHERE uid = ?)',
  values: [user_id],
})

/** What the user collects or has spent, and all money on the matters that the user works on or has recorded. */
function ownMoney({ id }: User) {
  // Begins with the user's matters, because most users have few.
  const idsOnOwnMatters = (table: 'receivables' | 'expenses') =>
    `SELECT money.id FROM (
       SELECT 1 AS type, id FROM cases WHERE user_id = ?
       UNION ALL SELECT 2, id FROM projects WHERE user_id = ?
       UNION ALL SELECT 3, id FROM clients WHERE user_id = ?
       UNION ALL SELECT type, matter_id FROM workers WHERE user_id = ?
     ) AS matter CROSS JOIN ${table} AS money ON money.linktype = matter.type AND money.linkid = matter.id`
  // Each of the conditions has five `?`.
  const values = [id, id, id, id, id]
  return {
    receivables: {
      text: `id IN (SELECT receivable_id FROM instalments WHERE uid = ? UNION ALL ${idsOnOwnMatters('receivables')})`,
      values,
    },
    instalments: { text: `uid = ? OR receivable_id IN (${idsOnOwnMatters('receivables')})`, values },
    expenses: { text: `uid = ? OR id IN (${idsOnOwnMatters('expenses')})`, values },
  }
}

/** The money of a space: with `includeAll` everything, if the user may see it; else what the user handles, collects or has spent. */
export function moneyInSpace(
  { user, org, rights }: Pick<Call, 'user' | 'org' | 'rights'>,
  includeAll: boolean,
  orgIds = orgIdsWithin(org),
): MoneyPart & { instalments: Condition } {
  const inVisibleOrgs = inOrgs(canSeeMoney({ rights }) ? orgIds : [])
  // Leading a department opens the department's money, not the whole firm's.
  const canSeeAllOf = (id: number) => rightsOf(roleIn(user, orgs.get(id)!)).may('viewAllFundflow')
  const canSeeAll = includeAll && rights.may('viewAllFundflow') && orgIds.every(canSeeAllOf)
  const ofMattersInSpace = recordsWhereMatter(() => inVisibleOrgs)
  const withoutMatter = allOf({ text: 'linkid = 0', values: [] }, inVisibleOrgs)
  const own = canSeeAll ? undefined : ownMoney(user)
  return {
    receivables: allOf(inVisibleOrgs, own?.receivables),
    instalments: allOf(ofReceivable(inVisibleOrgs), own?.instalments),
    expenses: allOf(oneOf(ofMattersInSpace, withoutMatter), own?.expenses),
  }
}

/** Applies a condition on receivables to their instalments. */
const ofReceivable = ({ text, values }: Condition): Condition => ({
  text: `EXISTS (SELECT 1 FROM receivables WHERE id = receivable_id AND ${text})`,
  values,
})
/** `ofReceivable` for conditions that few receivables fulfil: the query finds these first, which is faster. */
export const ofFewReceivables = (...parts: (Condition | undefined)[]): Condition | undefined => {
  const { text, values } = allOf(...parts)
  return values.length ? { text: `receivable_id IN (SELECT id FROM receivables WHERE ${text})`, values } : undefined
}
