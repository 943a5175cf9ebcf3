import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { Call } from '../call.ts'
import { anyOf, type Condition } from '../db.ts'
import type { Opened } from '../matters/door.ts'
import { type MatterType, tableNames } from '../matters/matters.ts'
import { belongsHere, contactIn, placesOf } from '../matters/scope.ts'
import { orgs, roleIn, type User, wholeOrg } from '../people/accounts.ts'
import { rightsOf } from '../people/rights.ts'

/** Whose money is meant: conditions on the receivables and on the expenses. */
export interface MoneyPart {
  receivables: Condition
  expenses: Condition
}

type Thing = 'Expense' | 'Receive' | 'Distribution'
export const moneyRight = (verb: 'view' | 'add' | 'edit' | 'del', type: MatterType, thing: Thing | 'Invioce') =>
  verb + matterKinds[type].right + thing

/**
 * The matters of a kind on which the user may see this: what the door says of one, as a condition on all. Clients and
 * those who were invited from outside see no money.
 */
export function mattersWith(thing: Thing, type: MatterType, user: User): Condition {
  const places = [...new Set(placesOf(user))].flatMap((id) => {
    const rights = rightsOf(roleIn(user, orgs.get(id)!))
    return rights.may(moneyRight('view', type, thing)) ? [{ id, seesAll: rights.may('viewOrgData') }] : []
  })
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

/** Records of a matter and of those that belong to it, each once, as far as the user may see them. Its client sees what is owed. */
function ofMatter(thing: Thing, { type, matter: { id }, rights }: Opened, user: User): Condition {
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
/** The money of a matter with that of those that belong to it: a project's cases, a client's projects and cases. */
export const moneyOf = (opened: Opened, user: User): MoneyPart => ({
  receivables: ofMatter('Receive', opened, user),
  expenses: ofMatter('Expense', opened, user),
})

/** The money of the space's matters, of the user's own ones or of all, with what was spent there without a matter. */
export function moneyHere(asker: Pick<Call, 'user' | 'org' | 'rights'>, all: boolean): MoneyPart {
  const parts = ([1, 2, 3] as const).map((type) => ({ type, ...belongsHere(type, 'linkid', asker, all) }))
  const text = `CASE linktype ${parts.map((part) => `WHEN ${part.type} THEN ${part.text}`).join(' ')} END`
  const values = parts.flatMap((part) => part.values)
  const everybody = all && asker.rights.may('viewOrgData')
  return {
    receivables: { text, values },
    expenses: {
      text: `(${text} OR (linkid = 0 AND org_id ${anyOf} AND (uid = ? OR ?)))`,
      values: [...values, JSON.stringify(wholeOrg(asker.org)), asker.user.id, everybody],
    },
  }
}
