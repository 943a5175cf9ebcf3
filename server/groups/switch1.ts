import { switch1 } from '../../src/api/groups/switch1.ts'
import { allForClients, defineRoutes } from '../call.ts'
import { needSpace } from '../organisation/spaces.ts'
import { toProfile } from '../people/accounts.ts'

export default allForClients(
  defineRoutes(switch1, {
    // A visit: the requests name the organisation by themselves, and the next sign-in begins in the user's own space.
    switchTeam: ({ data, user }) => ({ user_info: toProfile({ ...user, org_id: needSpace(user, Number(data.org_id)).id }) }),
  }),
)
