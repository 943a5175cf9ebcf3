import { createHash } from 'node:crypto'
import { invitations } from '../organisation/invitations.ts'
import { members, type Org, orgs } from '../organisation/orgs.ts'
import type { Role } from '../organisation/rights.ts'
import { createUser } from '../organisation/spaces.ts'
import { hashPassword, type User, users } from '../people/accounts.ts'
import { randomName } from '../storage/secrets.ts'
import { now } from '../time.ts'

interface DemoAccount {
  email: string
  name: string
  mobile: string
  role: Role
  about: string
  /** The firm in which this person works, if it is another one. */
  elsewhere?: string
}
/** The people of the demonstration firm and those who work with it; all sign in with the same password. */
export const demoAccounts: DemoAccount[] = [
  { email: 'chenli@example.com', name: '陈立', mobile: '13800000001', role: 'owner', about: '陈立，主任律师，见全所数据' },
  { email: 'zhoumin@example.com', name: '周敏', mobile: '13800000002', role: 'partner', about: '周敏，合伙人，诉讼部' },
  { email: 'shenyifan@example.com', name: '沈一帆', mobile: '13800000003', role: 'lawyer', about: '沈一帆，律师，诉讼部' },
  { email: 'luqing@example.com', name: '陆青', mobile: '13800000004', role: 'lawyer', about: '陆青，律师，非诉部' },
  { email: 'hexiaoyu@example.com', name: '何晓雨', mobile: '13800000005', role: 'assistant', about: '何晓雨，律师助理' },
  { email: 'qianyun@example.com', name: '钱芸', mobile: '13800000006', role: 'finance', about: '钱芸，行政财务' },
  { email: 'client@example.com', name: '林晓峰', mobile: '13800000007', role: 'client', about: '林晓峰，客户，只见自己的案件' },
  {
    email: 'suwei@example.com',
    name: '苏苇',
    mobile: '13800000008',
    role: 'owner',
    about: '苏苇，其他律所的律师，受邀参与一个项目',
    elsewhere: '清屿律师事务所',
  },
]
const PASSWORD = createHash('md5').update('morvane123').digest('hex')

export interface DemoFirm {
  firm: Org
  litigation: Org
  advisory: Org
  team: Org
  people: Record<string, User>
}

export function seedPeople(): DemoFirm {
  const addOrg = (type: 2 | 3, name: string, pid = 0) => orgs.insert({ type, pid, name, created_at: now() })
  const firm = addOrg(3, '明澄律师事务所')
  const litigation = addOrg(3, '诉讼部', firm.id)
  const advisory = addOrg(3, '非诉部', firm.id)
  const team = addOrg(2, '运河商事团队')
  const addMember = (place: Org, user: User, role: Role) => members.insert({ org_id: place.id, user_id: user.id, role, created_at: now() })

  const people: Record<string, User> = {}
  const password = hashPassword(PASSWORD)
  for (const { email, name, mobile, role, elsewhere } of demoAccounts) {
    const employer = elsewhere ? addOrg(3, elsewhere) : firm
    const user = createUser({
      real_name: name,
      email,
      mobile,
      password,
      active: 1,
      bind_mobile: 1,
      lawfirm: role === 'client' ? '' : employer.name,
    })
    addMember(employer, user, role)
    // The first space after signing in is the firm's, not the personal one.
    users.update(user.id, { org_id: employer.id })
    people[name] = users.get(user.id)!
  }
  for (const name of ['周敏', '沈一帆']) addMember(litigation, people[name]!, name === '周敏' ? 'partner' : 'lawyer')
  addMember(advisory, people.陆青!, 'lawyer')
  addMember(team, people.陈立!, 'owner')
  for (const name of ['周敏', '陆青']) addMember(team, people[name]!, 'lawyer')
  orgs.update(team.id, { places: 3 })
  const invitation = { org_id: firm.id, user_id: people.陈立!.id, created_at: now(new Date(Date.now() - 3 * 86_400_000)) }
  invitations.insert({ ...invitation, token: randomName(), email: 'xuwen@example.com' })
  // Followers of the official account can turn on its reminders.
  users.update(people.陈立!.id, { bind_wxgz: 1 })
  return { firm, litigation, advisory, team, people }
}
