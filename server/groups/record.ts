import { record } from '../../src/api/groups/record.ts'
import { type Call, defineRoutes, forClients, withMessage } from '../call.ts'
import { bindFiles } from '../files/access.ts'
import { checkColleagues, peopleChoices } from '../organisation/colleagues.ts'
import { orgs } from '../organisation/orgs.ts'
import { isOn, readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { accessToItem, idsOf, itemOf, keeperOf, peopleOf } from '../schedule/access.ts'
import { changeItem, deleteItem, makeItem, type Reach } from '../schedule/changes.ts'
import { changesTo, checkLink, fieldsIn, LONGEST_TITLE } from '../schedule/forms.ts'
import { keepTrialTime } from '../schedule/hearings.ts'
import { dayOf, items, SCHEDULED, type ScheduleItem, type SubTask, subTasks } from '../schedule/items.ts'
import { openItems, recordsOfClient, recordsOfMatter } from '../schedule/lists.ts'
import { logRecord, tellOfChange, tellOfDeletion, tellOfTask } from '../schedule/notices.ts'
import { occurrenceOf } from '../schedule/occurrences.ts'
import { chatState, detailsOf, formFields } from '../schedule/shown.ts'

const keepFiles = ({ user, data }: Call, { id }: ScheduleItem) =>
  bindFiles(user, data.file_tem_ids, { file_type: 'casefile', linktype: SCHEDULED, linkid: id })

const reachOf = ({ data }: Call) => readInteger(data.repeat_modify_type, { to: 3 }) as Reach

function create(call: Call) {
  const stored = makeItem(call)
  keepFiles(call, stored)
  return withMessage('新建成功', { id: stored.id, rcode: stored.rcode })
}

const once = { repeat_rule: '', repeat_end_date: '' }

function update(call: Call) {
  const seen = occurrenceOf(call, 'edit')
  const reach = reachOf(call)
  // A single day of a series does not repeat, even if the form contains the rule of the series.
  const alone = reach === 1 && seen.repeat_id ? once : {}
  const changes = changesTo({ ...seen, ...alone }, { ...fieldsIn(call.data), ...alone })
  // An item needs a host: without one it is the author.
  if (changes.huser === 0) changes.huser = seen.user_id
  const next = { ...seen, ...changes }
  checkLink(call, next, seen)
  checkColleagues(orgs.get(seen.org_id)!, peopleOf(next), peopleOf(seen))
  if (!Object.keys(changes).length && !call.data.file_tem_ids) return withMessage('保存成功')

  const access = accessToItem(seen, call.user)
  // The form that has just created a series names no day. What it does not change stays as it shows it: nothing follows the start.
  const isWhole = seen.repeat_rule && call.data.repeat_modify_date === undefined
  const { repeat_rule, repeat_end_date } = seen
  const stored = changeItem(seen, { ...(isWhole && { repeat_rule, repeat_end_date }), ...changes }, reach)
  const moves = stored.type !== seen.type || stored.linkid !== seen.linkid
  // For the former matter the move is a deletion, and needs that right.
  if (moves && seen.type && !access?.del) refuse('无权限操作！')
  items.update(stored.id, { org_id: keeperOf(stored) })
  keepFiles(call, stored)
  keepTrialTime(call, stored, seen.htime)
  tellOfChange(call, { ...next, rcode: stored.rcode, repeat_rule: stored.repeat_rule, date: dayOf(next.htime) }, seen)
  if (!moves) logRecord(call, stored, changes.hstatus ? '完成了办理记录' : '修改了办理记录')
  else {
    logRecord(call, seen, '移出了办理记录')
    logRecord(call, stored, '添加了办理记录')
  }
  return withMessage('保存成功')
}

/** Reads and checks a sub-task from a form. */
function taskFields({ data }: Call, item: ScheduleItem, former?: SubTask) {
  const { content = former?.content ?? '', host = former?.host ?? '', status } = data
  if (!content.trim()) refuse('请输入工作摘要')
  if (content.length > LONGEST_TITLE) refuse(`工作摘要不能超过${LONGEST_TITLE}个字`)
  const fields = {
    content,
    host: readIds(host).join(),
    status: status === undefined ? (former?.status ?? 0) : readInteger(status, { to: 1 }),
  }
  const known = [item.user_id, ...peopleOf(item), ...idsOf(former?.host ?? '')]
  // Others could not open the private item.
  if (item.is_private && idsOf(fields.host).some((id) => !known.includes(id))) refuse('私密日程的子任务只能由参与人员办理')
  checkColleagues(orgs.get(item.org_id)!, idsOf(fields.host), known)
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
  getDetail: (call) => detailsOf(occurrenceOf(call, 'see'), call),
  edit: (call) => ({ record_data: formFields(occurrenceOf(call, 'see')), ...chatState(call.user) }),
  save: { create, update },
  del(call) {
    const item = occurrenceOf(call, 'del')
    tellOfDeletion(call, item)
    deleteItem(item, reachOf(call), call.user)
    logRecord(call, item, '删除了办理记录')
    return withMessage('删除成功')
  },
  addRecordsub(call) {
    const item = itemOf(call, 'edit', { id: readInteger(call.data.record_id) })
    const task = subTasks.insert({ ...taskFields(call, item), record_id: item.id })
    tellOfTask(call, item, task)
    return task
  },
  editRecordsub(call) {
    const { task, item } = taskOf(call)
    const fields = taskFields(call, item, task)
    subTasks.update(task.id, fields)
    tellOfTask(call, item, fields, task)
  },
  deleteRecordsub(call) {
    subTasks.remove({ id: taskOf(call).task.id })
  },
})
