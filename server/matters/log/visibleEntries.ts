import { moneyRight, orgsWithMoneyRight, recordsOfVisibleMatters } from '../../money/scope.ts'
import type { User } from '../../people/accounts.ts'
import { allOf, type Condition, oneOf } from '../../storage/db.ts'
import type { OpenedMatter } from '../access/door.ts'
import type { MoneyKind } from './log.ts'

/** Condition for log entries. Entries about money must also fulfil `isOpen` for their kind of money. */
const entriesWhere = (isOpen: (kind: MoneyKind) => Condition): Condition =>
  oneOf(
    { text: 'money IS NULL', values: [] },
    ...(['Receive', 'Expense', 'Distribution', 'Invioce'] as const).map((kind) =>
      allOf({ text: 'money = ?', values: [kind] }, isOpen(kind)),
    ),
  )

/** Condition for the entries in the log of one matter that these rights open. */
export const visibleEntriesInMatter = ({ type, rights }: Pick<OpenedMatter, 'type' | 'rights'>) =>
  entriesWhere((kind) => ({ text: '?', values: [rights.may(moneyRight('view', type, kind))] }))

/** Entries of the organisations where the user may see this money on all matters, also on those that are deleted. */
function entriesOfOpenOrgs(kind: MoneyKind, user: User): Condition {
  const openOrgs = ([1, 2, 3] as const).flatMap((type) =>
    orgsWithMoneyRight(kind, type, user).flatMap(({ id, canSeeAll }) => (canSeeAll ? [[type, id]] : [])),
  )
  return { text: '(linktype, home_id) IN (SELECT value ->> 0, value ->> 1 FROM json_each(?))', values: [JSON.stringify(openOrgs)] }
}

/** `visibleEntriesInMatter` for a log of many matters. */
export const visibleEntriesForUser = (user: User) =>
  entriesWhere((kind) => oneOf(entriesOfOpenOrgs(kind, user), recordsOfVisibleMatters(kind, user)))
