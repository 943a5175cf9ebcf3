import { matterKinds } from '../../../src/domain/matters/matters.ts'
import { type Call, withMessage } from '../../call.ts'
import { checkColleagues, peopleChoices } from '../../organisation/colleagues.ts'
import { readIds, readInteger } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { matterIn, matterOf, type OpenedMatter } from '../access/door.ts'
import { matterChoicesOf } from '../access/scope.ts'
import { fullDetailsOf } from '../details.ts'
import { changesOf } from '../forms/changes.ts'
import { tagsFor } from '../forms/customFields.ts'
import { saveDegree, touchMatter } from '../forms/matterForms.ts'
import { logMatterActivity } from '../log/log.ts'
import { matterLabel, matterTables, type Project, projects, workers } from '../matters.ts'
import { clientSources, industryChoices } from './create.ts'
import { readClientFields, readProjectFields } from './fields.ts'
import { projectTypes } from './trees.ts'

const ASSISTANT = 9

/** A project with everything that its form offers. */
export function projectEditForm(call: Call) {
  const opened = matterOf(call, 2, call.id)
  const { matter, home } = opened
  const record = fullDetailsOf(opened, call)
  const clientChoices = matterChoicesOf(home, 3, call).map(({ id, name }) => ({ id, name }))
  const linkedClient = matter.cl_id && !clientChoices.some(({ id }) => id === matter.cl_id) ? matterLabel(3, matter.cl_id) : undefined
  const assistantIds = workers.all({ type: 2, matter_id: matter.id, role_id: ASSISTANT }).map(({ user_id }) => user_id)
  return {
    pr_data: {
      ...record,
      assit: assistantIds.join(),
      link_cl_arr: { cl_name: (matter.cl_id && matterLabel(3, matter.cl_id)?.name) || '' },
    },
    custom_tag: record.custom_tag,
    custom_fields: record.custom_fields,
    custom_fields_tags: tagsFor(2, home),
    client_arr: linkedClient ? [{ id: matter.cl_id, name: linkedClient.name }, ...clientChoices] : clientChoices,
    team_lawyers: peopleChoices(home, assistantIds),
    pr_type: projectTypes,
  }
}

export function clientEditForm(call: Call) {
  const opened = matterOf(call, 3, call.id)
  const record = fullDetailsOf(opened, call)
  const followerIds = workers.all({ type: 3, matter_id: opened.matter.id, role_id: 10 }).map(({ user_id }) => user_id)
  return {
    client_data: { ...record, follower: followerIds.join() },
    custom_tag: record.custom_tag,
    custom_fields: record.custom_fields,
    custom_fields_tags: tagsFor(3, opened.home),
    team_lawyers: peopleChoices(opened.home, followerIds),
    c_from: clientSources,
    c_industry: industryChoices,
  }
}

/**
 * Links the project to a client, or unlinks it. A request with `cl_id` alone comes from a client's page, which may not take over another
 * client's project.
 */
function saveClientLink(call: Call, { matter, rights, ...opened }: OpenedMatter<2>) {
  const previousId = matter.cl_id || 0
  const requestedId = readInteger(call.data.cl_id)
  if (requestedId === previousId) return
  if (requestedId) matterIn(opened.home, call, 3, requestedId)
  const isLinkOnly = Object.keys(call.data).length === 1
  if (isLinkOnly && previousId && requestedId) refuse('该项目已关联其他客户')
  if (!rights.may('editProjectBasic')) rights.need('setClientLinksProject')
  projects.update(matter.id, { cl_id: requestedId || null })
  touchMatter(2, matter.id)
  logMatterActivity(
    call,
    { ...opened, matter },
    requestedId ? '关联了客户' : '解除了客户关联',
    matterLabel(3, requestedId || previousId)?.name,
  )
}

/** Replaces the assistants of a project. Only in teams the project's own form chooses them. */
function saveAssistants(call: Call, { matter, home }: OpenedMatter<2>) {
  const requestedUserIds = readIds(call.data.assit)
  const previousWorkers = workers.all({ type: 2, matter_id: matter.id, role_id: ASSISTANT })
  const previousUserIds = previousWorkers.map(({ user_id }) => user_id)
  checkColleagues(home, requestedUserIds, previousUserIds)
  for (const { id, user_id } of previousWorkers) if (!requestedUserIds.includes(user_id)) workers.remove({ id })
  for (const user_id of requestedUserIds)
    if (!previousUserIds.includes(user_id)) workers.insert({ type: 2, matter_id: matter.id, user_id, role_id: ASSISTANT })
}

/** The rights to change these fields of a project or a client. One of them is enough. */
function rightsToEdit(type: 2 | 3, fields: string[]): string[] {
  const { rightNoun, nameField } = matterKinds[type]
  const isOnly = (...names: string[]) => fields.every((field) => names.includes(field))
  const sufficientRights = [`edit${rightNoun}Basic`]
  if (isOnly(nameField)) sufficientRights.push(`edit${rightNoun}`)
  if (type === 3 && isOnly('c_start_time', 'c_end_time')) sufficientRights.push('addClientContract', 'editClientContract')
  return sufficientRights
}

/** Changes the fields in the request. Fields that still have their stored value need no right. */
export function updateProjectOrClient(call: Call, type: 2 | 3) {
  const { data } = call
  const opened = matterOf(call, type, call.id) as OpenedMatter<2>
  const { matter, rights } = opened
  if (Object.keys(data).length === 1 && data.degree !== undefined) return saveDegree(call, opened)
  const { word, nameField } = matterKinds[type]
  if (data[nameField] !== undefined && !data[nameField].trim()) refuse(`${word}名称不能为空`)

  const values = type === 2 ? readProjectFields(data) : readClientFields(data)
  const changedFields = changesOf<Project>(opened, values as Partial<Project>, data.custom_fields)
  const fields = Object.keys(changedFields)
  if (fields.length) {
    if (!rightsToEdit(type, fields).some((right) => rights.may(right))) refuse('无权限操作！')
    ;(matterTables[type] as typeof projects).update(matter.id, changedFields)
    touchMatter(type, matter.id)
    if (fields.join() === nameField) logMatterActivity(call, opened, `修改了${word}名称`, data[nameField])
    else logMatterActivity(call, opened, '修改了基础信息')
  }
  if (type === 2 && data.cl_id !== undefined) saveClientLink(call, opened)
  if (type === 2 && data.assit !== undefined && opened.home.type === 2 && rights.may('editProjectBasic')) saveAssistants(call, opened)
  return withMessage('保存成功')
}
