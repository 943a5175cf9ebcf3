import { trial } from '../../src/api/groups/trial.ts'
import { answers, type Call } from '../call.ts'
import { rows, table } from '../db.ts'
import { onMatters } from '../matters/door.ts'
import { mattersHere } from '../matters/scope.ts'
import { now } from '../people/accounts.ts'

/** A hearing of a case. */
export interface Trial {
  id: number
  cid: number
  /** "YYYY-MM-DD HH:mm" */
  start_time: string
  address: string
}
export const trials = table<Trial>('trials', { cid: 'integer', start_time: 'text', address: 'text' }, ['cid', 'start_time'])
onMatters(trials, 1, 'cid')

const MOST = 100

/** The next hearings of the space's cases: the user's own, or all. */
export function comingHearings(call: Call, all: boolean) {
  const here = mattersHere(1, call, all)
  return rows(
    `SELECT c.id, t.id AS trial_id, c.case_code, c.case_name, t.start_time AS trial_time FROM trials t JOIN cases c ON c.id = t.cid
     WHERE t.start_time >= ? AND t.cid IN (${here.text}) ORDER BY t.start_time LIMIT ${MOST}`,
    [now().slice(0, 16), ...here.values],
  )
}

export default answers(trial, {})
