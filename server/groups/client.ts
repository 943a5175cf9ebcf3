import { client } from '../../src/api/groups/client.ts'
import { answers } from '../call.ts'
import { matterOf } from '../matters/door.ts'
import { clientFigures } from '../matters/figures.ts'
import { linkedMatters } from '../matters/handling/linked.ts'
import { listMatters, similar } from '../matters/matterList.ts'
import { cardActions } from '../matters/otherMatters.ts'
import { recordOf } from '../matters/records.ts'

const { update, remove } = cardActions(3)

export default answers(client, {
  list: (call) => listMatters(3, call),
  detail: (call) => recordOf(matterOf(call, 3, call.id)),
  save: { update },
  del: remove,
  getClientsLawcase: (call) => linkedMatters(call, 1, 'cl_id'),
  getClientsProject: (call) => linkedMatters(call, 2, 'cl_id'),
  clientAnalytics: clientFigures,
  clientSearchName: (call) => similar(3, call),
})
