import { org as group } from '../../src/api/groups/org.ts'
import { answers } from '../call.ts'
import { pageOf } from '../paging.ts'
import { colleagues } from '../people/accounts.ts'
import { roleNames } from '../people/rights.ts'

export default answers(group, {
  member({ data, org }) {
    const people = colleagues(org)
      .filter(({ real_name }) => real_name.includes(data.keyword ?? ''))
      .map(({ id, member_id, real_name, img_path, role }) => ({ uid: id, member_id, real_name, img_path, role: roleNames[role] }))
    return pageOf(people, { pageSize: '500', ...data })
  },
})
