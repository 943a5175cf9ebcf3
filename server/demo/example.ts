import { parties } from '../matters/caseParts.ts'
import { refreshSearch } from '../matters/forms/matterForms.ts'
import { cases, clients, type MatterType, projects, workers } from '../matters/matters.ts'
import type { Org } from '../organisation/orgs.ts'
import type { User } from '../people/accounts.ts'
import { randomCode } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { industryFields, projectTypeFields } from './matters/matters.ts'

/** One example in a new user's empty list. */
export function addExampleMatter(type: MatterType, user: User, org: Org) {
  const common = { org_id: org.id, user_id: user.id, degree: 1, created_at: now(), updated_at: now() }
  const today = now().slice(0, 10)
  const code = randomCode()
  const { id } =
    type === 1
      ? cases.insert({
          ...common,
          case_code: code,
          case_name: '（演示）张三诉李四民间借贷纠纷案',
          type: 1,
          anyou: '民间借贷纠纷',
          process_text: '一审',
          g_status: 1,
          pr_time: today,
          c_amount: 10_000_000,
          w_fee: 800_000,
        })
      : type === 2
        ? projects.insert({
            ...common,
            pr_code: code,
            pr_name: '（演示）常年法律顾问',
            ...projectTypeFields('常年法律顾问'),
            pr_status: 1,
            start_time: today,
            funding: 5_000_000,
          })
        : clients.insert({
            ...common,
            code,
            name: '（演示）某某科技有限公司',
            mark: 1,
            type: 1,
            ...industryFields('信息技术'),
            c_start_time: today,
          })
  if (type === 1) {
    parties.insert({ cid: id, dsr_type: 1, type: 1, name: '张三', c_type: 111 })
    parties.insert({ cid: id, dsr_type: 1, type: 2, name: '李四', c_type: 121 })
  }
  // The user is host and assistant at once, so that the example appears in every view of the list.
  for (const role_id of { 1: [6, 7], 2: [8, 9], 3: [10, 27] }[type]) workers.insert({ type, matter_id: id, user_id: user.id, role_id })
  refreshSearch(type, id)
}
