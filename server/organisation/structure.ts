import { type Call, withMessage } from '../call.ts'
import { cardOf } from '../cards/orgCards.ts'
import { logOrgActivity } from '../matters/log/log.ts'
import { checkCode } from '../people/codes.ts'
import { readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { now } from '../time.ts'
import { colleaguesOf } from './colleagues.ts'
import { mainOrgOf, members, orgs } from './orgs.ts'

const readName = (text: string | undefined, refusal: string) => text?.trim().slice(0, 100) || refuse(refusal)

/** A team (1) or a firm (2) of one's own. The founder goes on in the present space. */
export function createTeamOrFirm({ data, user }: Call) {
  const type = readInteger(data.type, { from: 1, to: 2 })
  const name = readName(data.name, type === 1 ? '团队名称不能为空' : '律所名称不能为空')
  const mobile = readName(data.mobile, '手机号不能为空')
  checkCode(mobile, type === 1 ? 'team' : 'firm', data.code)
  const org = orgs.insert({
    type: type === 1 ? 2 : 3,
    pid: 0,
    name,
    created_at: now(),
    userRequire: (data.userRequire ?? '').slice(0, 20),
  })
  members.insert({ org_id: org.id, user_id: user.id, role: 'owner', created_at: now() })
  cardOf(org)
  logOrgActivity({ user, org }, `创建了${type === 1 ? '团队' : '律所'}`)
  return withMessage('创建成功，可在“切换空间”中选择', { org_id: org.id })
}

const needManager = ({ rights }: Call) => rights.manages || refuse('无权限操作！')

export function renameOrg(call: Call, text: string | undefined) {
  needManager(call)
  if (call.org.type === 1) refuse('个人空间不能改名')
  const name = readName(text, '组织名称不能为空')
  orgs.update(call.org.id, { name })
  logOrgActivity(call, `将组织名称改为${name}`)
}

const departments = ({ org }: Pick<Call, 'org'>) => orgs.all({ pid: mainOrgOf(org).id }).map(({ id, name }) => ({ id, name }))

export const departmentHandlers = {
  /** The organisation on top, its departments below. */
  treetList({ org }: Call) {
    const { id, name } = mainOrgOf(org)
    return [{ id, name, children: departments({ org }) }]
  },
  deptList: departments,
  createOrg(call: Call) {
    needManager(call)
    const { data, org } = call
    const firm = mainOrgOf(org)
    if (firm.type !== 3) refuse('只有律所可以创建部门')
    const name = readName(data.name, '组织名称不能为空')
    const selectedIds = readIds(data.member_uid)
    if (!selectedIds.length) refuse('组织成员不能为空')
    const people = colleaguesOf(org).filter(({ id }) => selectedIds.includes(id))
    if (people.length < selectedIds.length) refuse('该成员不属于本组织')
    const { id: org_id } = orgs.insert({ type: 3, pid: firm.id, name, created_at: now() })
    for (const { id, role } of people) members.insert({ org_id, user_id: id, role, created_at: now() })
    logOrgActivity(call, `创建了部门${name}`)
    return withMessage('保存成功', { org_id })
  },
  editOrg(call: Call) {
    needManager(call)
    const department = orgs.find({ id: readInteger(call.data.org_id), pid: mainOrgOf(call.org).id })
    if (!department?.pid) refuse('部门不存在')
    const name = readName(call.data.name, '组织名称不能为空')
    orgs.update(department.id, { name })
    logOrgActivity(call, `将部门${department.name}改名为${name}`)
    return withMessage('保存成功')
  },
}
