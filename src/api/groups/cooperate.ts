import { get, group, post } from '../table.ts'

/** Cooperation between organisations on one matter. */
export const cooperate = group({
  buildCooperate: post('cooperate/build'),
  editCooperate: post('cooperate/edit'),
  getCooperateInfo: get('cooperate/info'),
  joinCooperate: post('cooperate/join'),
})
