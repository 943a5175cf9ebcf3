import { privyc } from '../../src/api/groups/privyc.ts'
import { roleName } from '../../src/domain/matters/parties.ts'
import { answers, clients } from '../call.ts'
import { parties } from '../matters/caseParts.ts'
import { matterOf } from '../matters/door.ts'

export default answers(privyc, {
  list: clients((call) =>
    parties.all({ cid: matterOf(call, 1).matter.id }).map((party) => ({ ...party, c_type_text: roleName(party.c_type) })),
  ),
})
