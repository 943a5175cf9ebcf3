import type { Call } from '../../call.ts'
import { yuan } from '../../money/money.ts'
import type { User } from '../../people/accounts.ts'
import { readIds } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { defineTable } from '../../storage/db.ts'
import { matterIn, matterOf, type OpenedMatter, registerMatterRecords, rightsOn } from '../access/door.ts'
import { touchMatter } from '../forms/matterForms.ts'
import { logMatterActivity } from '../log/log.ts'
import { type Case, cases } from '../matters.ts'
import { caseStates, trialFacts } from './caseStates.ts'

/** Links between cases. Each link has two rows, one for either case. */
const caseLinks = defineTable<{ id: number; cid: number; other_id: number }>('case_links', { cid: 'integer', other_id: 'integer' }, [
  'unique cid, other_id',
  'other_id',
])
registerMatterRecords(caseLinks, 1, 'cid')
registerMatterRecords(caseLinks, 1, 'other_id')

/** The linked cases that the user may open. */
const linkedCases = (cid: number, user: User): Case[] =>
  caseLinks.all({ cid }).flatMap(({ other_id }) => {
    const other = cases.get(other_id)
    return other && rightsOn(1, other, user) ? [other] : []
  })

export const listLinkedCases = (call: Call) =>
  linkedCases(matterOf(call, 1).matter.id, call.user).map((it) => ({
    id: it.id,
    case_code: it.case_code,
    case_name: it.case_name,
    gd_status_text: caseStates[it.g_status],
    c_amount: yuan(it.c_amount ?? 0),
    ...trialFacts(it),
  }))

export function linkCases(a: number, b: number) {
  caseLinks.insert({ cid: a, other_id: b })
  caseLinks.insert({ cid: b, other_id: a })
}

/** Links a case with exactly these others. Links to cases that the user may not open stay as they are. */
export function saveCaseLinks(call: Call, opened: OpenedMatter<1>, ids: string) {
  const { matter, rights } = opened
  const requestedIds = readIds(ids)
  const previousCases = linkedCases(matter.id, call.user)
  const unlinkedCases = previousCases.filter(({ id }) => !requestedIds.includes(id))
  const newlyLinkedCases = requestedIds
    .filter((id) => !previousCases.some((it) => it.id === id))
    .map((id) => matterIn(opened.home, call, 1, id).matter)
  if (!unlinkedCases.length && !newlyLinkedCases.length) return
  rights.need('setLinkCase')
  if (newlyLinkedCases.some(({ id }) => id === matter.id)) refuse('案件不能关联自己')

  for (const other of unlinkedCases) {
    caseLinks.remove({ cid: matter.id, other_id: other.id })
    caseLinks.remove({ cid: other.id, other_id: matter.id })
  }
  for (const other of newlyLinkedCases) linkCases(matter.id, other.id)
  touchMatter(1, matter.id)
  for (const [otherCases, action] of [
    [unlinkedCases, '解除了案件关联'],
    [newlyLinkedCases, '关联了案件'],
  ] as const)
    for (const other of otherCases) {
      logMatterActivity(call, opened, action, other.case_name)
      logMatterActivity(call, { type: 1, matter: other }, action, matter.case_name)
    }
}
