import { moneyRight, orgsWithMoneyRight, recordsOfVisibleMatters } from '../../money/scope.ts'
import type { User } from '../../people/accounts.ts'
import { type Condition, oneOf } from '../../storage/db.ts'
import type { OpenedMatter } from '../access/door.ts'
import type { MoneyKind } from './log.ts'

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
