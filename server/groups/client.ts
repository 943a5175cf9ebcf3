import { client } from '../../src/api/groups/client.ts'
import { answers } from '../call.ts'
import { clientFigures } from '../matters/figures.ts'
import { listMatters, similar } from '../matters/matterList.ts'
import { cardActions } from '../matters/otherMatters.ts'

const { update, remove } = cardActions(3)

export default answers(client, {
  list: (call) => listMatters(3, call),
  save: { update },
  del: remove,
  clientAnalytics: clientFigures,
  clientSearchName: (call) => similar(3, call),
})
