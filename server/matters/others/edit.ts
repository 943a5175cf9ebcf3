import { matterKinds } from '../../../src/domain/matters/matters.ts'
import { type Call, withMessage } from '../../call.ts'
import { checkColleagues, peopleChoices } from '../../organisation/colleagues.ts'
import { readIds, readInteger } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { matterIn, matterOf, type OpenedMatter } from '../access/door.ts'
import { matterChoicesOf } from '../access/scope.ts'
import { recordOf } from '../details.ts'
import { changesOf } from '../forms/changes.ts'
import { tagsFor } from '../forms/customFields.ts'
import { keepDegree, touch } from '../forms/matterForms.ts'
import { logMatterActivity } from '../log/log.ts'
import { matterLabel, matterTables, type Project, projects, workers } from '../matters.ts'
import { clientSources, industryChoices } from './create.ts'
import { clientFields, projectFields } from './fields.ts'
import { projectTypes } from './trees.ts'

const ASSISTANT = 9

/** A project with everything that its form offers. */
export function projectEditForm(call: Call) {
  const opened = matterOf(call, 2, call.id)
  const { matter, home } = opened
  const record = recordOf(opened, call)
  const offered = matterChoicesOf(home, 3, call).map(({ id, name }) => ({ id, name }))
  const own = matter.cl_id && !offered.some(({ id }) => id === matter.cl_id) ? matterLabel(3, matter.cl_id) : undefined
  const assit = workers.all({ type: 2, matter_id: matter.id, role_id: ASSISTANT }).map(({ user_id }) => user_id)
  return {
    pr_data: { ...record, assit: assit.join(), link_cl_arr: { cl_name: (matter.cl_id && matterLabel(3, matter.cl_id)?.name) || '' } },
    custom_tag: record.custom_tag,
    custom_fields: record.custom_fields,
    custom_fields_tags: tagsFor(2, home),
    client_arr: own ? [{ id: matter.cl_id, name: own.name }, ...offered] : offered,
    team_lawyers: peopleChoices(home, assit),
    pr_type: projectTypes,
  }
}

export function clientEditForm(call: Call) {
  const opened = matterOf(call, 3, call.id)
  const record = recordOf(opened, call)
  const follower = workers.all({ type: 3, matter_id: opened.matter.id, role_id: 10 }).map(({ user_id }) => user_id)
  return {
    client_data: { ...record, follower: follower.join() },
    custom_tag: record.custom_tag,
    custom_fields: record.custom_fields,
    custom_fields_tags: tagsFor(3, opened.home),
    team_lawyers: peopleChoices(opened.home, follower),
    c_from: clientSources,
    c_industry: industryChoices,
  }
}

/**
 * Links the project to a client, or unlinks it. A request with `cl_id` alone comes from a client's page, which may not take over another
 * client's project.
 */
function keepClient(call: Call, { matter, rights, ...opened }: OpenedMatter<2>) {
  const former = matter.cl_id || 0
  const next = readInteger(call.data.cl_id)
  if (next === former) return
  if (next) matterIn(opened.home, call, 3, next)
  const isLink = Object.keys(call.data).length === 1
  if (isLink && former && next) refuse('该项目已关联其他客户')
  if (!rights.may('editProjectBasic')) rights.need('setClientLinksProject')
  projects.update(matter.id, { cl_id: next || null })
  touch(2, matter.id)
  logMatterActivity(call, { ...opened, matter }, next ? '关联了客户' : '解除了客户关联', matterLabel(3, next || former)?.name)
}

/** Replaces the assistants of a project. Only in teams the project's own form chooses them. */
function keepAssistants(call: Call, { matter, home }: OpenedMatter<2>) {
  const wanted = readIds(call.data.assit)
  const former = workers.all({ type: 2, matter_id: matter.id, role_id: ASSISTANT })
  const present = former.map(({ user_id }) => user_id)
  checkColleagues(home, wanted, present)
  for (const { id, user_id } of former) if (!wanted.includes(user_id)) workers.remove({ id })
  for (const user_id of wanted)
    if (!present.includes(user_id)) workers.insert({ type: 2, matter_id: matter.id, user_id, role_id: ASSISTANT })
}

/** The rights to change these fields of a project or a client. One of them is enough. */
function rightsTo(type: 2 | 3, fields: string[]): string[] {
  const { right, nameField } = matterKinds[type]
  const isOnly = (...names: string[]) => fields.every((field) => names.includes(field))
  const enough = [`edit${right}Basic`]
  if (isOnly(nameField)) enough.push(`edit${right}`)
  if (type === 3 && isOnly('c_start_time', 'c_end_time')) enough.push('addClientContract', 'editClientContract')
  return enough
}

/** Changes the fields in the request. Fields that still have their stored value need no right. */
export function updateOther(call: Call, type: 2 | 3) {
  const { data } = call
  const opened = matterOf(call, type, call.id) as OpenedMatter<2>
  const { matter, rights } = opened
  if (Object.keys(data).length === 1 && data.degree !== undefined) return keepDegree(call, opened)
  const { word, nameField } = matterKinds[type]
  if (data[nameField] !== undefined && !data[nameField].trim()) refuse(`${word}名称不能为空`)

  const given = type === 2 ? projectFields(data) : clientFields(data)
  const changed = changesOf<Project>(opened, given as Partial<Project>, data.custom_fields)
  const fields = Object.keys(changed)
  if (fields.length) {
    if (!rightsTo(type, fields).some((right) => rights.may(right))) refuse('无权限操作！')
    ;(matterTables[type] as typeof projects).update(matter.id, changed)
    touch(type, matter.id)
    if (fields.join() === nameField) logMatterActivity(call, opened, `修改了${word}名称`, data[nameField])
    else logMatterActivity(call, opened, '修改了基础信息')
  }
  if (type === 2 && data.cl_id !== undefined) keepClient(call, opened)
  if (type === 2 && data.assit !== undefined && opened.home.type === 2 && rights.may('editProjectBasic')) keepAssistants(call, opened)
  return withMessage('保存成功')
}
