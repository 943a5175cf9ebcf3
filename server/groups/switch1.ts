import { switch1 } from '../../src/api/groups/switch1.ts'
import { answers, forClients } from '../call.ts'
import { enterSpace } from '../organisation/spaces.ts'
import { profile } from '../people/accounts.ts'

export default forClients(
  answers(switch1, {
    switchTeam: ({ data, user }) => ({ user_info: profile(enterSpace(user, Number(data.org_id))) }),
  }),
)
