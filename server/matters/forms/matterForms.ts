import type { Call } from '../../call.ts'
import { checkColleagues } from '../../organisation/colleagues.ts'
import type { Org } from '../../organisation/orgs.ts'
import { readIds, readInteger, readRecord, readRecords } from '../../readers.ts'
import { queryRows, run } from '../../storage/db.ts'
import { now } from '../../time.ts'
import type { OpenedMatter } from '../access/door.ts'
import { logMatterActivity } from '../log/log.ts'
import { cases, internalCaseNumber, type MatterType, matterTables, tableNames, workers } from '../matters.ts'
import { workerRoles } from './caseKinds.ts'
import { definitionsFor } from './customFields.ts'

/** Replaces the staff of each role that the list names; other roles keep theirs. */
export function saveStaff(type: MatterType, matter_id: number, home: Org, text: string | undefined) {
  const staffByRole = new Map(readRecords(text).map((role) => [readInteger(role.role_id), readIds(role.uid)]))
  const currentStaffIds = workers.all({ type, matter_id }).map(({ user_id }) => user_id)
  checkColleagues(home, [...staffByRole.values()].flat(), currentStaffIds)
  for (const { role_id } of workerRoles[type]!) {
    const people = staffByRole.get(role_id)
    if (!people) continue
    workers.remove({ type, matter_id, role_id })
    for (const user_id of people) workers.insert({ type, matter_id, user_id, role_id })
  }
}

/** Values of the organisation's custom fields by id; unknown ids are ignored. */
export function readCustomValues(type: MatterType, home: Org, text: string | undefined): Record<string, string> {
  const values = readRecord(text)
  return Object.fromEntries(definitionsFor(type, home).flatMap(({ id }) => (values[id] === undefined ? [] : [[id, values[id]]])))
}

const joinedValues = (column: string, from: string) => `(SELECT group_concat(${column}, ' ') FROM ${from})`
/** A number that was copied from a document may contain blanks, but a search for it need not. */
const withoutBlanks = (column: string) => `replace(${column}, ' ', '')`
const procedureNumbers = joinedValues(withoutBlanks("json_extract(data, '$.anhao')"), 'case_processes WHERE cid = cases.id')
const searchedColumns: Record<MatterType, string> = {
  1: `case_name, ${withoutBlanks('anhao')}, ${procedureNumbers}, ${joinedValues('name', 'parties WHERE cid = cases.id')}`,
  2: 'pr_name, pr_code, p_num',
  3: 'name, code, c_num, contact',
}

/** Rebuilds the `search` column after a change of names, numbers or parties. It includes the firm's own filing numbers. */
export function refreshSearch(type: MatterType, id: number) {
  const number = type === 1 ? internalCaseNumber(cases.get(id)!) : ''
  const filingNumbers = joinedValues('firm_anhao', 'requests WHERE linktype = ? AND linkid = ? AND kind = 1')
  run(`UPDATE ${tableNames[type]} SET search = concat_ws(' ', ${searchedColumns[type]}, ?, ${filingNumbers}) WHERE id = ?`, [
    number,
    type,
    id,
    id,
  ])
}

/** Rebuilds `search` of all matters, after a change of what it holds. */
export function refreshAllSearches() {
  for (const type of [1, 2, 3] as const)
    for (const { id } of queryRows<{ id: number }>(`SELECT id FROM ${tableNames[type]}`)) refreshSearch(type, id)
}

export function touchMatter(type: MatterType, id: number) {
  matterTables[type].update(id, { updated_at: now() })
  refreshSearch(type, id)
}

/** Changes the importance of a matter. Every colleague may do so. */
export function saveDegree(call: Call, opened: OpenedMatter) {
  const degree = readInteger(call.data.degree, { from: 1, to: 4 })
  if (degree === opened.matter.degree) return
  opened.rights.needColleague()
  matterTables[opened.type].update(opened.matter.id, { degree })
  logMatterActivity(call, opened, '修改了重要程度')
}
