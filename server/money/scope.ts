import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { Call } from '../call.ts'
import type { OpenedMatter } from '../matters/access/door.ts'
import { mattersOfContact, orgIdsOf } from '../matters/access/scope.ts'
import type { MoneyKind } from '../matters/log/log.ts'
import { type MatterType, tableNames } from '../matters/matters.ts'
import { orgIdsWithin, orgs } from '../organisation/orgs.ts'
import { rightsOf } from '../organisation/rights.ts'
import { roleIn } from '../organisation/spaces.ts'
import type { User } from '../people/accounts.ts'
import { readList } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { allOf, type Condition, IN_LIST, inOrgs, likePattern, oneOf, queryRow } from '../storage/db.ts'

/** Selects money by conditions on the tables `receivables` and `expenses`. */
export interface MoneyPart {
  receivables: Condition
  /** Selects the same receivables, and is faster where all of them are read: for sums, and for an order without an index. */
  scannedReceivables?: Condition
  expenses: Condition
}

export const moneyRight = (verb: 'view' | 'add' | 'edit' | 'del', type: MatterType, kind: MoneyKind) =>
  verb + matterKinds[type].rightNoun + kind

/** Organisations where the user may see this kind of money on matters of `type`; with `canSeeAll` on all matters, not only the user's own. */
const orgsWithMoneyRight = (kind: MoneyKind, type: MatterType, user: User) =>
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
function recordsWhereMatter(condition: (type: MatterType) => Condition): Condition {
  const parts = ([1, 2, 3] as const).map((type) => ({ type, ...condition(type) }))
  return {
    text: `CASE linktype ${parts.map(({ type, text }) => `WHEN ${type} THEN EXISTS (SELECT 1 FROM ${tableNames[type]} WHERE id = linkid AND ${text})`).join(' ')} END`,
    values: parts.flatMap(({ values }) => values),
  }
}
/** Condition for records of matters on which the user may see this kind of money. */
export const recordsOfVisibleMatters = (kind: MoneyKind, user: User) => recordsWhereMatter((type) => mattersWith(kind, type, user))

/** Condition for log entries. Entries about money must also fulfil `isOpen` for their kind of money. */
function entriesWhere(isOpen: (kind: MoneyKind) => Condition): Condition {
  const parts = (['Receive', 'Expense', 'Distribution', 'Invioce'] as const).map((kind) => ({ kind, ...isOpen(kind) }))
  return {
    text: `CASE money ${parts.map(({ text }) => `WHEN ? THEN ${text}`).join(' ')} ELSE money IS NULL END`,
    values: parts.flatMap(({ kind, values }) => [kind, ...values]),
  }
}

/** Condition for the entries in the log of one matter that these rights open. */
export const visibleEntriesInMatter = ({ type, rights }: Pick<OpenedMatter, 'type' | 'rights'>) =>
  entriesWhere((kind) => ({ text: '?', values: [rights.may(moneyRight('view', type, kind))] }))

/** Entries about the money of a deleted matter are open to users who may see all data of its organisation. */
function entriesOfDeletedMatters(kind: MoneyKind, user: User): Condition {
  const visibleOrgs = ([1, 2, 3] as const).flatMap((type) =>
    orgsWithMoneyRight(kind, type, user).flatMap(({ id, canSeeAll }) => (canSeeAll ? [[type, id]] : [])),
  )
  return {
    text: "deleted_name > '' AND (linktype, home_id) IN (SELECT value ->> 0, value ->> 1 FROM json_each(?))",
    values: [JSON.stringify(visibleOrgs)],
  }
}

/** `visibleEntriesInMatter` for a log of many matters. */
export const visibleEntriesForUser = (user: User) =>
  entriesWhere((kind) => oneOf(recordsOfVisibleMatters(kind, user), entriesOfDeletedMatters(kind, user)))

/** The matter's name holds these words. */
export const recordsOfMattersNamed = (words: string | undefined) =>
  words?.trim()
    ? recordsWhereMatter((type) => ({ text: `${matterKinds[type].nameField} LIKE ? ESCAPE '\\'`, values: [likePattern(words)] }))
    : undefined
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

type Requester = Pick<Call, 'user' | 'org' | 'rights'>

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

/** Condition for records whose matter is kept by these organisations. Slower than `recordsWhereMatter` for a few records, faster for many. */
export function recordsOfOrgs(orgIds: number[]): Condition {
  const { text, values } = inOrgs(orgIds)
  const cases = ([1, 2, 3] as const).map((type) => `WHEN ${type} THEN linkid IN (SELECT id FROM ${tableNames[type]} WHERE ${text})`)
  return { text: `CASE linktype ${cases.join(' ')} END`, values: cases.flatMap(() => values) }
}

/** The money of a space: with `includeAll` everything, if the user may see it; else what the user handles, collects or has spent. */
export function moneyInSpace(
  { user, org, rights }: Requester,
  includeAll: boolean,
  orgIds = orgIdsWithin(org),
): MoneyPart & { instalments: Condition } {
  const visibleOrgIds = canSeeMoney({ rights }) ? orgIds : []
  const inVisibleOrgs = inOrgs(visibleOrgIds)
  // Leading a department opens the department's money, not the whole firm's.
  const canSeeAllOf = (id: number) => rightsOf(roleIn(user, orgs.get(id)!)).may('viewAllFundflow')
  const canSeeAll = includeAll && rights.may('viewAllFundflow') && orgIds.every(canSeeAllOf)
  const ofMattersInSpace = (isOwn: Condition) =>
    recordsWhereMatter((type) => allOf(inVisibleOrgs, canSeeAll ? undefined : oneOf(isOwn, handledMatters(type, user.id))))
  const ofRequester = { text: 'uid = ?', values: [user.id] }
  const withoutMatter = allOf({ text: 'linkid = 0', values: [] }, inVisibleOrgs, canSeeAll ? undefined : ofRequester)
  return {
    receivables: ofMattersInSpace(collectedBy(user.id)),
    scannedReceivables: canSeeAll ? recordsOfOrgs(visibleOrgIds) : undefined,
    instalments: ofReceivable(ofMattersInSpace(ofRequester)),
    expenses: oneOf(ofMattersInSpace(ofRequester), withoutMatter),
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
