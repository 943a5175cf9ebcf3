import { privyc } from '../../src/api/groups/privyc.ts'
import { defineRoutes, forClients, withMessage } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { toldTo } from '../matters/access/toldToClients.ts'
import { changeParty, newParty, partiesOf, partyOf, removeParty, shownParty } from '../matters/parties.ts'

const one = forClients((call) => {
  const { record, rights } = partyOf(call)
  return toldTo(rights, 'party', shownParty(record))
})

export default defineRoutes(privyc, {
  list: forClients((call) => {
    const { matter, rights } = matterOf(call, 1)
    return partiesOf(matter.id).map((party) => toldTo(rights, 'party', party))
  }),
  detail: one,
  edit: one,
  save: { create: newParty, update: changeParty },
  deleted(call) {
    removeParty(call)
    return withMessage('删除成功')
  },
})
