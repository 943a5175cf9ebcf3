import { privyc } from '../../src/api/groups/privyc.ts'
import { answers, clients, told } from '../call.ts'
import { matterOf } from '../matters/door.ts'
import { changeParty, newParty, partiesOf, partyOf, removeParty, shownParty } from '../matters/parties.ts'

const one = clients((call) => shownParty(partyOf(call).record))

export default answers(privyc, {
  list: clients((call) => partiesOf(matterOf(call, 1).matter.id)),
  detail: one,
  edit: one,
  save: { create: newParty, update: changeParty },
  deleted(call) {
    removeParty(call)
    return told('删除成功')
  },
})
