import { api } from '@/api'
import type { MatterType } from '@/domain/matters/matters'
import type { MatterChoice } from '@/store/types'

type Row = { id: number } & Record<'case_name' | 'title' | 'name', string>

const lists = {
  1: { fetchRows: api.case1.getMycases<Row[]>, name: 'case_name' },
  2: { fetchRows: api.project.getMyProjects<Row[]>, name: 'title' },
  3: { fetchRows: api.case1.caseClient<Row[]>, name: 'name' },
} as const

/**
 * The user's own matters of one kind in the current space, or in the organisation `org_id`; undefined when the request failed.
 * `for_money` leaves out matters that others have only shared with the user.
 */
export async function loadOwnMatters(
  type: MatterType,
  query: { org_id?: number; for_money?: 1 } = {},
): Promise<MatterChoice[] | undefined> {
  const { fetchRows, name } = lists[type]
  const answer = await fetchRows(query).catch(() => undefined)
  return answer?.code === 0 ? answer.data.map((row) => ({ id: row.id, title: row[name] })) : undefined
}
