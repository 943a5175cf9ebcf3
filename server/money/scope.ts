import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { OpenedMatter } from '../matters/access/door.ts'
import { mattersOfContact, orgIdsOf } from '../matters/access/scope.ts'
import type { MoneyKind } from '../matters/log/log.ts'
import { type MatterType, tableNames } from '../matters/matters.ts'
import { orgs } from '../organisation/orgs.ts'
import { rightsOf } from '../organisation/rights.ts'
import { roleIn } from '../organisation/spaces.ts'
import type { User } from '../people/accounts.ts'
import { readList } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { allOf, type Condition, IN_LIST, inOrgs, likePattern, queryRow } from '../storage/db.ts'
import { codeFilter } from '../storage/filters.ts'

/** Selects money by conditions on the tables `receivables` and `expenses`. */
export interface MoneyPart {
  receivables: Condition
  expenses: Condition
}

export const moneyRight = (verb: 'view' | 'add' | 'edit' | 'del', type: MatterType, kind: MoneyKind) =>
  verb + matterKinds[type].rightNoun + kind

/** Organisations where the user may see this kind of money on matters of `type`; with `canSeeAll` on all matters, not only the user's own. */
export const orgsWithMoneyRight = (kind: MoneyKind, type: MatterType, user: User) =>
  [...new Set(orgIdsOf(user))].flatMap((id) => {
    const rights = rightsOf(roleIn(user, orgs.get(id)!))
    return rights.may(moneyRight('view', type, kind)) ? [{ id, canSeeAll: rights.may('viewOrgData') }] : []
  })

/**
 * Condition for the matters on which the user may see this kind of money: the rules of `rightsOn`, for many matters at once. Clients and
 * invited outsiders see none.
 */
export function mattersWith(kind: MoneyKind, type: MatterType, user: User): Condition {
  const visibleOrgs = orgsWithMoneyRight(kind, type, user)
  const ids = (list: typeof visibleOrgs) => JSON.stringify(list.map(({ id }) => id))
  return {
    text: `(org_id ${IN_LIST} OR (org_id ${IN_LIST} AND (user_id = ? OR id IN (SELECT matter_id FROM workers WHERE type = ? AND user_id = ?))))`,
    values: [ids(visibleOrgs.filter(({ canSeeAll }) => canSeeAll)), ids(visibleOrgs), user.id, type, user.id],
  }
}

/** Conditions that find a matter and the matters that belong to it; each `?` is the matter's id. */
const matterParts: Record<MatterType, [type: MatterType, where: string][]> = {
  1: [[1, 'id = ?']],
  2: [
    [2, 'id = ?'],
    [1, 'link_pr = ?'],
  ],
  3: [
    [3, 'id = ?'],
    [2, 'cl_id = ?'],
    [1, '(cl_id = ? OR link_pr IN (SELECT id FROM projects WHERE cl_id = ?))'],
  ],
}

type MatterLink = { linktype: number; linkid: number }
const isPartOf = (part: MatterLink, owner: MatterLink) =>
  (matterParts[owner.linktype as MatterType] ?? []).some(([type, where]) => {
    const values = where.match(/\?/g)!.map(() => owner.linkid)
    return type === part.linktype && queryRow(`SELECT 1 FROM ${tableNames[type]} WHERE id = ? AND ${where}`, [part.linkid, ...values])
  })
/** Refuses money whose matter is neither the contract's matter nor an owner or a part of it. */
export function needRelatedContract(money: MatterLink, contract: MatterLink | undefined) {
  if (contract && money.linkid && !isPartOf(contract, money) && !isPartOf(money, contract)) refuse('该款项不属于所关联的案件或项目')
}

/**
 * Condition for the records of a matter and of the matters that belong to it, if the user may see them. Clients of the firm see only
 * receivables.
 */
export function moneyRecordsOfMatter(kind: MoneyKind, { type, matter: { id }, rights }: OpenedMatter, user: User): Condition {
  const isClient = rights.role === 'client'
  if (isClient && kind !== 'Receive') return { text: '0', values: [] }
  const parts = matterParts[type].map(([partType, where]) => {
    const { text, values } = isClient ? mattersOfContact(partType, user) : mattersWith(kind, partType, user)
    return {
      text: `SELECT ${partType}, id FROM ${tableNames[partType]} WHERE ${where} AND ${text}`,
      values: [...where.match(/\?/g)!.map(() => id), ...values],
    }
  })
  return {
    text: `(linktype, linkid) IN (${parts.map(({ text }) => text).join(' UNION ALL ')})`,
    values: parts.flatMap(({ values }) => values),
  }
}
/** Whether the user may see the receivables of a matter. Clients of the firm may. */
export const canSeeReceivablesOf = ({ type, rights }: OpenedMatter) =>
  rights.role === 'client' || rights.may(moneyRight('view', type, 'Receive'))
/** The money of a matter and of the matters that belong to it: a project's cases, a client's projects and cases. */
export const moneyOf = (opened: OpenedMatter, user: User): MoneyPart => ({
  receivables: moneyRecordsOfMatter('Receive', opened, user),
  expenses: moneyRecordsOfMatter('Expense', opened, user),
})

/** Applies a condition on matters to records that refer to their matter by `linktype` and `linkid`. */
export function recordsWhereMatter(condition: (type: MatterType) => Condition): Condition {
  const parts = ([1, 2, 3] as const).map((type) => ({ type, ...condition(type) }))
  return {
    text: `CASE linktype ${parts.map(({ type, text }) => `WHEN ${type} THEN EXISTS (SELECT 1 FROM ${tableNames[type]} WHERE id = linkid AND ${text})`).join(' ')} END`,
    values: parts.flatMap(({ values }) => values),
  }
}
/** Condition for records of matters on which the user may see this kind of money. */
export const recordsOfVisibleMatters = (kind: MoneyKind, user: User) => recordsWhereMatter((type) => mattersWith(kind, type, user))

/** The matter is of one of these types. All three together mean every record: those without a matter have a `linktype`, too. */
export const recordsOfMatterTypes = (types: string | undefined) =>
  types && readList(types).length < 3 ? allOf(codeFilter('linktype', types), { text: 'linkid <> 0', values: [] }) : undefined

/** The matter's name holds these words. */
export const recordsOfMattersNamed = (words: string | undefined) =>
  words?.trim()
    ? recordsWhereMatter((type) => ({ text: `${matterKinds[type].nameField} LIKE ? ESCAPE '\\'`, values: [likePattern(words)] }))
    : undefined

/** Condition for records whose matter is kept by these organisations. Slower than `recordsWhereMatter` for a few records, faster for many. */
export function recordsOfOrgs(orgIds: number[]): Condition {
  const { text, values } = inOrgs(orgIds)
  const cases = ([1, 2, 3] as const).map((type) => `WHEN ${type} THEN linkid IN (SELECT id FROM ${tableNames[type]} WHERE ${text})`)
  return { text: `CASE linktype ${cases.join(' ')} END`, values: cases.flatMap(() => values) }
}
