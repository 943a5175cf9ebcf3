import { record } from '../../src/api/groups/record.ts'
import { type Call, defineRoutes, forClients, withMessage } from '../call.ts'
import { bindFiles } from '../files/access.ts'
import { checkColleagues, peopleChoices } from '../organisation/colleagues.ts'
import { orgs } from '../organisation/orgs.ts'
import { isOn, readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { accessToItem, idsOf, itemOf, ownerOrgIdOf, peopleOf } from '../schedule/access.ts'
import { changeOccurrence, createItem, type RequestedScope, removeOccurrence } from '../schedule/changes.ts'
import { changesTo, checkLink, MAX_TITLE_LENGTH, readItemFields } from '../schedule/forms.ts'
import { copyTrialTime } from '../schedule/hearings.ts'
import { dayOf, items, SCHEDULE_LINKTYPE, type ScheduleItem, type SubTask, subTasks } from '../schedule/items.ts'
import { chatState, toItemDetails, toItemForm } from '../schedule/itemViews.ts'
import { openItems, recordsOfClient, recordsOfMatter } from '../schedule/lists.ts'
import { logRecordActivity, notifyOfChange, notifyOfDeletion, notifyOfTask } from '../schedule/notices.ts'
import { occurrenceOf } from '../schedule/occurrences.ts'

const saveFiles = ({ user, data }: Call, { id }: ScheduleItem) =>
  bindFiles(user, data.file_tem_ids, { file_type: 'casefile', linktype: SCHEDULE_LINKTYPE, linkid: id })

const requestedScope = ({ data }: Call) => readInteger(data.repeat_modify_type, { to: 3 }) as RequestedScope

function create(call: Call) {
  const item = createItem(call)
  saveFiles(call, item)
  return withMessage('新建成功', { id: item.id, rcode: item.rcode })
}

const withoutRepeat = { repeat_rule: '', repeat_end_date: '' }

function update(call: Call) {
  const previousItem = occurrenceOf(call, 'edit')
  const scope = requestedScope(call)
  // A single day of a series does not repeat, even if the form contains the rule of the series.
  const singleDayFields = scope === 1 && previousItem.repeat_id ? withoutRepeat : {}
  const changes = changesTo({ ...previousItem, ...singleDayFields }, { ...readItemFields(call.data), ...singleDayFields })
  // An item needs a host: without one it is the author.
  if (changes.huser === 0) changes.huser = previousItem.user_id
  const updatedItem = { ...previousItem, ...changes }
  checkLink(call, updatedItem, previousItem)
  checkColleagues(orgs.get(previousItem.org_id)!, peopleOf(updatedItem), peopleOf(previousItem))
  if (!Object.keys(changes).length && !call.data.file_tem_ids) return withMessage('保存成功')

  const access = accessToItem(previousItem, call.user)
  // The form that has just created a series names no day. What it does not change stays as it shows it: nothing follows the start.
  const isWholeSeries = previousItem.repeat_rule && call.data.repeat_modify_date === undefined
  const { repeat_rule, repeat_end_date } = previousItem
  const item = changeOccurrence(previousItem, { ...(isWholeSeries && { repeat_rule, repeat_end_date }), ...changes }, scope)
  const isMoved = item.type !== previousItem.type || item.linkid !== previousItem.linkid
  // For the former matter the move is a deletion, and needs that right.
  if (isMoved && previousItem.type && !access?.del) refuse('无权限操作！')
  items.update(item.id, { org_id: ownerOrgIdOf(item) })
  saveFiles(call, item)
  copyTrialTime(call, item, previousItem.htime)
  notifyOfChange(call, { ...updatedItem, rcode: item.rcode, repeat_rule: item.repeat_rule, date: dayOf(updatedItem.htime) }, previousItem)
  if (!isMoved) logRecordActivity(call, item, changes.hstatus ? '完成了办理记录' : '修改了办理记录')
  else {
    logRecordActivity(call, previousItem, '移出了办理记录')
    logRecordActivity(call, item, '添加了办理记录')
  }
  return withMessage('保存成功')
}

/** Reads and checks a sub-task from a form. */
function readTaskFields({ data }: Call, item: ScheduleItem, previousTask?: SubTask) {
  const { content = previousTask?.content ?? '', host = previousTask?.host ?? '', status } = data
  if (!content.trim()) refuse('请输入工作摘要')
  if (content.length > MAX_TITLE_LENGTH) refuse(`工作摘要不能超过${MAX_TITLE_LENGTH}个字`)
  const fields = {
    content,
    host: readIds(host).join(),
    status: status === undefined ? (previousTask?.status ?? 0) : readInteger(status, { to: 1 }),
  }
  const knownIds = [item.user_id, ...peopleOf(item), ...idsOf(previousTask?.host ?? '')]
  // Others could not open the private item.
  if (item.is_private && idsOf(fields.host).some((id) => !knownIds.includes(id))) refuse('私密日程的子任务只能由参与人员办理')
  checkColleagues(orgs.get(item.org_id)!, idsOf(fields.host), knownIds)
  return fields
}

function taskOf(call: Call) {
  const task = subTasks.get(readInteger(call.data.id)) ?? refuse('子任务不存在')
  return { task, item: itemOf(call, 'edit', { id: task.record_id }) }
}

export default defineRoutes(record, {
  list: forClients((call) => (isOn(call.data.is_dbList) ? openItems(call) : recordsOfMatter(call))),
  clientRecords: recordsOfClient,
  create: ({ user, org }) => ({ team_lawyers: peopleChoices(org), ...chatState(user) }),
  getDetail: (call) => toItemDetails(occurrenceOf(call, 'view'), call),
  edit: (call) => ({ record_data: toItemForm(occurrenceOf(call, 'view')), ...chatState(call.user) }),
  save: { create, update },
  del(call) {
    const item = occurrenceOf(call, 'del')
    notifyOfDeletion(call, item)
    removeOccurrence(item, requestedScope(call), call.user)
    logRecordActivity(call, item, '删除了办理记录')
    return withMessage('删除成功')
  },
  addRecordsub(call) {
    const item = itemOf(call, 'edit', { id: readInteger(call.data.record_id) })
    const task = subTasks.insert({ ...readTaskFields(call, item), record_id: item.id })
    notifyOfTask(call, item, task)
    return task
  },
  editRecordsub(call) {
    const { task, item } = taskOf(call)
    const fields = readTaskFields(call, item, task)
    subTasks.update(task.id, fields)
    notifyOfTask(call, item, fields, task)
  },
  deleteRecordsub(call) {
    subTasks.remove({ id: taskOf(call).task.id })
  },
})
