import { defineGroup, get, post } from '../table.ts'

/** Cooperation between organisations on one matter. */
export const cooperate = defineGroup({
  buildCooperate: post('cooperate/build'),
  editCooperate: post('cooperate/edit'),
  getCooperateInfo: get('cooperate/info'),
  joinCooperate: post('cooperate/join'),
})
