import { switch1 } from '../../src/api/groups/switch1.ts'
import { answers } from '../call.ts'
import { enterSpace, profile } from '../people/accounts.ts'

export default answers(switch1, {
  switchTeam: ({ data, user }) => ({ user_info: profile(enterSpace(user, Number(data.org_id))) }),
})
