import { privyc } from '../../src/api/groups/privyc.ts'
import { defineRoutes, forClients, withMessage } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { redactForClients } from '../matters/access/redactForClients.ts'
import { changeParty, createParty, partiesOf, partyOf, removeParty, toPartyRow } from '../matters/parties.ts'

const partyDetails = forClients((call) => {
  const { record, rights } = partyOf(call)
  return redactForClients(rights, 'party', toPartyRow(record))
})

export default defineRoutes(privyc, {
  list: forClients((call) => {
    const { matter, rights } = matterOf(call, 1)
    return partiesOf(matter.id).map((party) => redactForClients(rights, 'party', party))
  }),
  detail: partyDetails,
  edit: partyDetails,
  save: { create: createParty, update: changeParty },
  deleted(call) {
    removeParty(call)
    return withMessage('删除成功')
  },
})
