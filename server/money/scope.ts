import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { Call } from '../call.ts'
import { allOf, anyOf, type Condition, holding, keptBy, oneOf, row } from '../db.ts'
import type { Opened } from '../matters/door.ts'
import type { MoneyKind } from '../matters/log.ts'
import { type MatterType, tableNames } from '../matters/matters.ts'
import { contactIn, nameColumns, placesOf } from '../matters/scope.ts'
import { orgs, partsOf, roleIn, type User } from '../people/accounts.ts'
import { rightsOf } from '../people/rights.ts'
import { list } from '../readers.ts'
import { refuse } from '../refusal.ts'

/** Whose money is meant: conditions on the receivables and on the expenses. */
export interface MoneyPart {
  receivables: Condition
  expenses: Condition
}

export const moneyRight = (verb: 'view' | 'add' | 'edit' | 'del', type: MatterType, thing: MoneyKind) =>
  verb + matterKinds[type].right + thing

/** The organisations where the user may see this on matters of a kind. */
const placesWith = (thing: MoneyKind, type: MatterType, user: User) =>
  [...new Set(placesOf(user))].flatMap((id) => {
    const rights = rightsOf(roleIn(user, orgs.get(id)!))
    return rights.may(moneyRight('view', type, thing)) ? [{ id, seesAll: rights.may('viewOrgData') }] : []
  })

/**
 * The matters of a kind on which the user may see this: what the door says of one, as a condition on all. Clients and
 * those who were invited from outside see no money.
 */
export function mattersWith(thing: MoneyKind, type: MatterType, user: User): Condition {
  const places = placesWith(thing, type, user)
  const ids = (those: typeof places) => JSON.stringify(those.map(({ id }) => id))
  return {
    text: `(org_id ${anyOf} OR (org_id ${anyOf} AND (user_id = ? OR id IN (SELECT matter_id FROM workers WHERE type = ? AND user_id = ?))))`,
    values: [ids(places.filter(({ seesAll }) => seesAll)), ids(places), user.id, type, user.id],
  }
}

/** Where a matter itself and those that belong to it are found, by its id. */
const belonging: Record<MatterType, [type: MatterType, where: string][]> = {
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

type Place = { linktype: number; linkid: number }
const isPartOf = (part: Place, owner: Place) =>
  (belonging[owner.linktype as MatterType] ?? []).some(([type, where]) => {
    const values = where.match(/\?/g)!.map(() => owner.linkid)
    return type === part.linktype && row(`SELECT 1 FROM ${tableNames[type]} WHERE id = ? AND ${where}`, [part.linkid, ...values])
  })
/** Money goes with the contract of its own matter, of one to which that belongs, or of one that belongs to it. */
export function needContractOf(money: Place, contract: Place | undefined) {
  if (contract && money.linkid && !isPartOf(contract, money) && !isPartOf(money, contract)) refuse('该款项不属于所关联的案件或项目')
}

/** Records of a matter and of those that belong to it, each once, as far as the user may see them. Its client sees what is owed. */
export function ofMatter(thing: MoneyKind, { type, matter: { id }, rights }: Opened, user: User): Condition {
  const isClient = rights.role === 'client'
  if (isClient && thing !== 'Receive') return { text: '0', values: [] }
  const parts = belonging[type].map(([kind, where]) => {
    const { text, values } = isClient ? contactIn(kind, user) : mattersWith(thing, kind, user)
    return {
      text: `SELECT ${kind}, id FROM ${tableNames[kind]} WHERE ${where} AND ${text}`,
      values: [...where.match(/\?/g)!.map(() => id), ...values],
    }
  })
  return {
    text: `(linktype, linkid) IN (${parts.map(({ text }) => text).join(' UNION ALL ')})`,
    values: parts.flatMap(({ values }) => values),
  }
}
/** Whether the user is told of the money of a matter; its client is told what is owed. */
export const seesMoneyOf = ({ type, rights }: Opened) => rights.role === 'client' || rights.may(moneyRight('view', type, 'Receive'))
/** The money of a matter with that of those that belong to it: a project's cases, a client's projects and cases. */
export const moneyOf = (opened: Opened, user: User): MoneyPart => ({
  receivables: ofMatter('Receive', opened, user),
  expenses: ofMatter('Expense', opened, user),
})

/** What holds for the matter of a record: its kind stands in `linktype`, its id in `linkid`. */
function onMatter(condition: (type: MatterType) => Condition): Condition {
  const parts = ([1, 2, 3] as const).map((type) => ({ type, ...condition(type) }))
  return {
    text: `CASE linktype ${parts.map(({ type, text }) => `WHEN ${type} THEN EXISTS (SELECT 1 FROM ${tableNames[type]} WHERE id = linkid AND ${text})`).join(' ')} END`,
    values: parts.flatMap(({ values }) => values),
  }
}
/** What belongs to matters on which the user may see this. */
export const ofMattersWith = (thing: Thing, user: User) => onMatter((type) => mattersWith(thing, type, user))

/** The deeds in a log that are about money, by what they concern: "添加了收款". */
const deeds: Record<string, Thing> = { 收款: 'Receive', 收款计划: 'Receive', 支出: 'Expense', 收入分配: 'Distribution', 发票: 'Invioce' }
/** The entries of a log, of those about money only where this holds. */
function entriesWhere(isOpen: (thing: MoneyKind) => Condition): Condition {
  const parts = (['Receive', 'Expense', 'Distribution', 'Invioce'] as const).map((thing) => ({ thing, ...isOpen(thing) }))
  return {
    text: `CASE money ${parts.map(({ text }) => `WHEN ? THEN ${text}`).join(' ')} ELSE money IS NULL END`,
    values: parts.flatMap(({ thing, values }) => [thing, ...values]),
  }
}

/** What is open in the log of a matter to who has these rights there. */
export const entriesOn = ({ type, rights }: Pick<Opened, 'type' | 'rights'>) =>
  entriesWhere((thing) => ({ text: '?', values: [rights.may(moneyRight('view', type, thing))] }))

/** Of a deleted matter they are for those who may see everything there. */
function onDeleted(thing: MoneyKind, user: User): Condition {
  const seeing = ([1, 2, 3] as const).flatMap((type) =>
    placesWith(thing, type, user).flatMap(({ id, seesAll }) => (seesAll ? [[type, id]] : [])),
  )
  return {
    text: "deleted_name > '' AND (linktype, home_id) IN (SELECT value ->> 0, value ->> 1 FROM json_each(?))",
    values: [JSON.stringify(seeing)],
  }
}

/** The same in a log of many matters. */
export const entriesFor = (user: User) => entriesWhere((thing) => oneOf(ofMattersWith(thing, user), onDeleted(thing, user)))

/** The matter's name holds these words. */
export const matterNamed = (words: string | undefined) =>
  words?.trim() ? onMatter((type) => ({ text: `${nameColumns[type]} LIKE ? ESCAPE '\\'`, values: [holding(words)] })) : undefined
const handles = (type: MatterType, user_id: number): Condition => ({
  text: 'user_id = ? OR id IN (SELECT matter_id FROM workers WHERE type = ? AND user_id = ?)',
  values: [user_id, type, user_id],
})
/** The user works on the matter, or has recorded it. */
export const handledBy = (user_id: number) => onMatter((type) => allOf(handles(type, user_id)))
/** The user collects a part of the receivable. */
export const collectedBy = (user_id: number): Condition => ({
  text: 'receivables.id IN (SELECT receivable_id FROM instalments WHERE uid = ?)',
  values: [user_id],
})

type Asker = Pick<Call, 'user' | 'org' | 'rights'>

/** The pages that list the money of a space. Who may open one sees there what is their own, or everything. */
const pages = {
  receivables: ['receivables', 'receiptsMy'],
  instalments: ['receivablesRecord', 'receivablesPlan', 'receiptsMy'],
  expenses: ['expense', 'expenseMy'],
  flow: ['fundflow', 'reportMyfundflow'],
}
export const opensList = ({ rights }: Pick<Call, 'rights'>, list: keyof typeof pages) => pages[list].some((page) => rights.sees(page))
const seesMoney = ({ rights }: Pick<Call, 'rights'>) => Object.values(pages).some((names) => names.some((page) => rights.sees(page)))

/** The organisations to choose from in the lists of the money: the own one and its departments. */
export const orgChoices = ({ org }: Pick<Call, 'org'>) => partsOf(org).map((id) => ({ id, name: orgs.get(id)!.name }))

/** Those that a list asks for, each with its departments; all of the space when it names none. */
export function placesAsked({ org, data }: Pick<Call, 'org' | 'data'>, all = partsOf(org)): number[] {
  const named = list(data.select_org_id).map(Number)
  if (!named.length) return all
  // Chosen beside one of its departments, an organisation stands for what it keeps itself.
  const whole = named.filter((id) => !named.some((other) => orgs.get(other)?.pid === id))
  return all.filter((id) => named.includes(id) || whole.includes(orgs.get(id)!.pid))
}

/** What belongs to matters that these organisations keep. */
export const ofMattersIn = (places: number[]): Condition => onMatter(() => keptBy(places))

/** The money of a space: all of it for who may see it, else what the user handles, collects or has spent. */
export function moneyHere({ user, org, rights }: Asker, all: boolean, places = partsOf(org)): MoneyPart & { instalments: Condition } {
  const isHere = keptBy(seesMoney({ rights }) ? places : [])
  // Who leads a department sees all of its money, not all of the firm's.
  const seesAll = (id: number) => rightsOf(roleIn(user, orgs.get(id)!)).may('viewAllFundflow')
  const everything = all && rights.may('viewAllFundflow') && places.every(seesAll)
  const onMatters = (isOwn: Condition) => onMatter((type) => allOf(isHere, everything ? undefined : oneOf(isOwn, handles(type, user.id))))
  const named = { text: 'uid = ?', values: [user.id] }
  const withoutMatter = allOf({ text: 'linkid = 0', values: [] }, isHere, everything ? undefined : named)
  return {
    receivables: onMatters(collectedBy(user.id)),
    instalments: ofReceivable(onMatters(named)),
    expenses: oneOf(onMatters(named), withoutMatter),
  }
}

/** What holds for the receivable of an instalment. */
export const ofReceivable = ({ text, values }: Condition): Condition => ({
  text: `EXISTS (SELECT 1 FROM receivables WHERE id = receivable_id AND ${text})`,
  values,
})
/** The same for what few receivables have: they are looked for first. */
export const ofThose = (...parts: (Condition | undefined)[]): Condition | undefined => {
  const { text, values } = allOf(...parts)
  return values.length ? { text: `receivable_id IN (SELECT id FROM receivables WHERE ${text})`, values } : undefined
}
