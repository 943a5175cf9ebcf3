import type { Call } from '../../call.ts'
import { type Org, orgs, wholeOrgIds } from '../../organisation/orgs.ts'
import { hasLeft } from '../../organisation/spaces.ts'
import type { User } from '../../people/accounts.ts'
import { isOn, readRecords } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { defineTable, IN_LIST } from '../../storage/db.ts'
import type { OpenedMatter } from '../access/door.ts'
import { logMatterActivity } from '../log/log.ts'
import { readStageName, stages } from './stages.ts'

/** Stages that can be added together to a case or project. */
export interface StageTemplate {
  id: number
  /** 1 for cases, 2 for projects. */
  type: 1 | 2
  user_id: number
  /** The team or firm with which its author shares it; 0 for none. */
  org_id: number
  name: string
  stages: string[]
}
const templates = defineTable<StageTemplate>(
  'stage_templates',
  { type: 'integer', user_id: 'integer', org_id: 'integer', name: 'text', stages: 'json' },
  ['user_id, type', 'org_id, type'],
)

/** Templates for all users. Their ids are negative. */
const builtIn: StageTemplate[] = (
  [
    [1, '民事诉讼', ['诉前准备', '立案', '一审', '二审', '执行']],
    [1, '刑事辩护', ['侦查', '审查起诉', '一审', '二审']],
    [2, '常年法律顾问', ['签约', '日常服务', '年度总结', '续约']],
    [2, '专项法律服务', ['尽职调查', '方案设计', '文件起草', '谈判签约', '交割归档']],
  ] as const
).map(([type, name, names], at) => ({ id: -at - 1, type, user_id: 0, org_id: 0, name, stages: [...names] }))

export const readTemplateType = ({ type }: Call['data']) => (type === '1' || type === '2' ? (Number(type) as 1 | 2) : refuse('类型有误'))

/** A shared template no longer belongs to its author once the author has left the organisation. */
const isOwn = ({ user_id, org_id }: StageTemplate, user: User) => user_id === user.id && !(org_id && hasLeft(user, orgs.get(org_id)!))

export function templatesFor({ user, org, data }: Call) {
  const type = readTemplateType(data)
  if (!isOn(data.is_public)) return templates.all({ type, user_id: user.id }).filter((it) => isOwn(it, user))
  const sharedTemplates = templates.where(`type = ? AND org_id ${IN_LIST} ORDER BY id`, [type, JSON.stringify(wholeOrgIds(org))])
  return [...builtIn.filter((it) => it.type === type), ...sharedTemplates]
}

/** A template that the user may use. */
export function templateOf({ user, org }: Pick<Call, 'user' | 'org'>, id = ''): StageTemplate {
  const template = builtIn.find((it) => String(it.id) === id) ?? templates.get(id)
  const isOpen = template && (template.id < 0 || isOwn(template, user) || wholeOrgIds(org).includes(template.org_id))
  return isOpen ? template : refuse('模板不存在或无权限查看')
}

function ownTemplateOf(call: Call): StageTemplate {
  const template = templateOf(call, call.id)
  return template.user_id === call.user.id ? template : refuse('公共模板只能由创建者修改')
}

const sharingOrgIdOf = ({ id, pid, type }: Org) => (type > 1 ? pid || id : 0)

/** Reads a template from a request; fields not in the request keep their value. */
function readTemplate({ data, org }: Call, previousTemplate?: StageTemplate) {
  const name = (data.name ?? previousTemplate?.name)?.trim() || refuse('模板名称不能为空')
  const names =
    previousTemplate && data.stages === undefined ? previousTemplate.stages : readRecords(data.stages).map((it) => readStageName(it.name))
  if (!names.length) refuse('阶段名称不能为空')
  // A shared template stays with its organisation when the author changes it in another space.
  const sharedOrgId = previousTemplate?.org_id || sharingOrgIdOf(org)
  return {
    name,
    stages: names,
    org_id: data.is_team === undefined ? (previousTemplate?.org_id ?? 0) : isOn(data.is_team) ? sharedOrgId : 0,
  }
}

export const createTemplate = (call: Call) =>
  templates.insert({ ...readTemplate(call), type: readTemplateType(call.data), user_id: call.user.id })
export function changeTemplate(call: Call) {
  const previousTemplate = ownTemplateOf(call)
  templates.update(previousTemplate.id, readTemplate(call, previousTemplate))
}
export const removeTemplate = (call: Call) => templates.remove({ id: ownTemplateOf(call).id })

/** Adds the template's stages after the stages that the matter has. Returns their ids. */
export function applyTemplate(call: { user: User; org: Org }, opened: OpenedMatter, { type, name, stages: names }: StageTemplate) {
  if (type !== opened.type) refuse('该模板不适用')
  const stageIds = names.map((stage) => stages.insert({ type, cid: opened.matter.id, name: stage, active: 0 }).id)
  logMatterActivity(call, opened, '应用了阶段模板', name)
  return stageIds
}
