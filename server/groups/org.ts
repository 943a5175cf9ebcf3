import { org as group } from '../../src/api/groups/org.ts'
import { answers, refuse } from '../call.ts'
import { anyOf, rows } from '../db.ts'
import { pageOf } from '../paging.ts'
import { colleagues, orgs, roleIn, wholeOrg } from '../people/accounts.ts'
import { roleNames } from '../people/rights.ts'
import { whole } from '../readers.ts'

export default answers(group, {
  /** Who works in the whole organisation, or with the id of a department those in it. */
  member({ data, org: here, user }) {
    const wanted = whole(data.org_id)
    const org = wanted ? orgs.get(wanted) : here
    const role = org && roleIn(user, org)
    if (!org || !role || role === 'client') refuse('您不属于该组织')

    const places = rows<{ user_id: number; org_ids: string }>(
      `SELECT user_id, group_concat(org_id) AS org_ids FROM members WHERE org_id ${anyOf} GROUP BY user_id`,
      [JSON.stringify(wholeOrg(org))],
    )
    const placesOf = new Map(places.map(({ user_id, org_ids }) => [user_id, org_ids]))
    const isWhole = !wanted || !org.pid
    const people = colleagues(org)
      .map(({ id, member_id, real_name, img_path, role }) => ({
        ...{ uid: id, member_id, real_name, img_path, role: roleNames[role], status: 1 },
        org_ids: placesOf.get(id) ?? '',
      }))
      .filter(
        ({ real_name, org_ids }) => real_name.includes(data.keyword ?? '') && (isWhole || org_ids.split(',').includes(String(wanted))),
      )
    return pageOf(people, { pageSize: '500', ...data })
  },
})
