import { trial } from '../../src/api/groups/trial.ts'
import { answers } from '../call.ts'
import { table } from '../db.ts'

/** A hearing of a case. */
export interface Trial {
  id: number
  cid: number
  /** "YYYY-MM-DD HH:mm" */
  start_time: string
  address: string
}
export const trials = table<Trial>('trials', { cid: 'integer', start_time: 'text', address: 'text' }, ['cid', 'start_time'])

export default answers(trial, {})
