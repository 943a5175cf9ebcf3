import type { Call } from '../../call.ts'
import { colleaguesOf, peopleChoices } from '../../organisation/colleagues.ts'
import type { Org } from '../../organisation/orgs.ts'
import { rolesIn } from '../../organisation/rights.ts'
import { users } from '../../people/accounts.ts'
import { readDateTime, readDay, readInteger, readText } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { defineTable, queryRow, queryRows } from '../../storage/db.ts'
import { now } from '../../time.ts'
import { matterOf } from '../access/door.ts'
import { recordsInSpace } from '../access/scope.ts'
import { IS_EFFECTIVE } from '../caseParts.ts'
import { caseRecords, choiceReader } from '../cases/records.ts'

/** The record of a hearing, held or coming. */
interface Trial {
  id: number
  cid: number
  user_id: number
  start_time: string
  type: number
  /** The lawyer who appears. */
  lawyers: number
  address: string
  arguments: string
  mine_view: string
  other_view: string
  judge_view: string
  summary: string
}
export const trials = defineTable<Trial>(
  'trials',
  {
    cid: 'integer',
    user_id: 'integer',
    start_time: 'text',
    type: 'integer',
    lawyers: 'integer',
    address: 'text',
    arguments: 'text',
    mine_view: 'text',
    other_view: 'text',
    judge_view: 'text',
    summary: 'text',
  },
  ['cid', 'start_time'],
)

const hearingKinds: Record<number, string> = { 1: '庭前会议', 2: '证据交换', 3: '开庭审理', 4: '调解', 5: '宣判', 6: '听证' }
/** Assistants and accountants do not appear in court. */
const isLawyer = ({ role }: { role: string }) => rolesIn(role).some((it) => it !== 'assistant' && it !== 'finance')
const hearingChoices = (org: Org, lawyers: number[] = []) => ({
  type_arr: JSON.stringify(hearingKinds),
  team_lawyers: peopleChoices(org, lawyers, colleaguesOf(org).filter(isLawyer)),
})
/** Choices for a new hearing. With `cid` the lawyers are those of the case's organisation. */
export const hearingForm = (call: Call) => hearingChoices(call.data.cid ? matterOf(call, 1, call.data.cid).home : call.org)
export function hearingEditForm(call: Call) {
  const data = hearingRecords.look(call)
  const { cid, lawyers } = trials.get(call.id)!
  return { data, ...hearingChoices(matterOf(call, 1, cid).home, [lawyers]) }
}

export const hearingRecords = caseRecords({
  records: trials,
  word: '庭审记录',
  rights: ['addCaseTrial', 'editCaseTrial', 'editCaseTrial'],
  fields: {
    start_time: (text) => (text.includes(' ') ? readDateTime(text) : readDay(text)),
    type: choiceReader(hearingKinds),
    lawyers(text, { org, id }, { home }) {
      const isKnown = [...colleaguesOf(org), ...colleaguesOf(home)].some((it) => it.id === Number(text))
      // The stored lawyer stays valid after leaving the organisation.
      return isKnown || trials.get(id)?.lawyers === Number(text) ? readInteger(text) : refuse('出庭律师不存在')
    },
    address: readText,
    arguments: readText,
    mine_view: readText,
    other_view: readText,
    judge_view: readText,
    summary: readText,
  },
  requiredFields: { start_time: '开庭日期', type: '开庭类型', lawyers: '出庭律师' },
  toRow: (record) => ({ ...record, type_text: hearingKinds[record.type], lawyers_text: users.get(record.lawyers)?.real_name ?? '' }),
  title: ({ start_time, type }) => `${start_time} ${hearingKinds[type]}`,
  initialValues: ({ user }) => ({ user_id: user.id }),
})

const MAX_HEARINGS = 100
const TRIAL_TIME = "json_extract(data, '$.trial_time')"
/** A record of today without a time is still to come until somebody has written notes. */
const HAS_NO_NOTES = `concat(arguments, mine_view, other_view, judge_view, summary) = ''`

/**
 * The next hearings of the space's cases, from procedures and hearing records. Entries of a case on the same day count as one hearing: a
 * record may have a day without a time.
 */
export function comingHearings(call: Call, includeAll: boolean) {
  const visibleHearings = recordsInSpace(1, 'h.cid', call, includeAll)
  const time = now().slice(0, 16)
  return queryRows(
    `SELECT c.id, c.case_code, c.case_name, max(h.time) AS trial_time FROM (
       SELECT cid, ${TRIAL_TIME} AS time FROM case_processes WHERE ${TRIAL_TIME} >= ? AND ${IS_EFFECTIVE}
       UNION ALL SELECT cid, start_time FROM trials WHERE start_time >= ? OR (start_time = ? AND ${HAS_NO_NOTES})
     ) h JOIN cases c ON c.id = h.cid
     WHERE ${visibleHearings.text} GROUP BY c.id, substr(h.time, 1, 10) ORDER BY trial_time LIMIT ${MAX_HEARINGS}`,
    [time, time, time.slice(0, 10), ...visibleHearings.values],
  )
}

const TIMES_OF_CASE = `SELECT ${TRIAL_TIME} AS time, 1 AS isOpen FROM case_processes WHERE cid = ? AND ${IS_EFFECTIVE} UNION ALL SELECT start_time, ${HAS_NO_NOTES} FROM trials WHERE cid = ?`

/** The day of a case's last hearing, held or planned; empty without one. */
export const lastHearingDay = (cid: number): string =>
  queryRow<{ day: string | null }>(`SELECT substr(max(time), 1, 10) AS day FROM (${TIMES_OF_CASE})`, [cid, cid])?.day ?? ''

/** Time of the next hearing of a case, or only its day if no time is recorded; empty if there is none. */
export function nextHearingTime(cid: number): string {
  const time = now().slice(0, 16)
  const hearing = queryRow<{ time: string | null }>(
    `SELECT min(time) AS time FROM (${TIMES_OF_CASE}) WHERE time >= ? OR (time = ? AND isOpen)`,
    [cid, cid, time, time.slice(0, 10)],
  )
  return hearing?.time ?? ''
}
