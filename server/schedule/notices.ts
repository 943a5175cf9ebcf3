import type { Call } from '../call.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { type User, users } from '../people/accounts.ts'
import { registerComments } from '../people/comments.ts'
import { notify } from '../people/notices.ts'
import { accessToItem, idsOf, itemOf, peopleOf } from './access.ts'
import { SCHEDULE_LINKTYPE, type ScheduleItem, type SubTask } from './items.ts'
import { createLinkLookup, formatItemTime } from './itemViews.ts'
import { nextOccurrence, type Occurrence } from './occurrences.ts'

/** Both open the item: 4 for news of the item itself, 31 for a comment or a task in it. */
type NoticeType = 4 | 31

/** Tells people of an item on its day, if they may open it. */
export function notifyOfItem(item: Occurrence, people: number[], action: string, noticeType: NoticeType = 4): User[] {
  const dataFor = (user: User) => ({
    [noticeType === 4 ? 'rcode' : 'record_rcode']: item.rcode,
    org_id: item.org_id,
    repeat_modify_date: item.repeat_rule && item.date,
    htime_text: formatItemTime(item.htime, item),
    link_title: createLinkLookup([item], user)(item)?.name ?? '',
  })
  const recipients = people.flatMap((id) => users.get(id) ?? []).filter((user) => accessToItem(item, user))
  for (const user of recipients) notify(user.id, { category: 2, type: noticeType, typet_text: '日程', action, data: dataFor(user) })
  return recipients
}

/** Colleagues hear when somebody else puts them into an item or moves it. */
export function notifyOfChange({ user }: Call, updatedItem: Occurrence, previousItem?: Occurrence) {
  const otherPeople = peopleOf(updatedItem).filter((id) => id !== user.id)
  const previousPeople = previousItem ? peopleOf(previousItem) : []
  const isMoved = previousItem && (previousItem.htime !== updatedItem.htime || previousItem.endtime !== updatedItem.endtime)
  notifyOfItem(
    updatedItem,
    otherPeople.filter((id) => !previousPeople.includes(id)),
    `${user.real_name}邀请您参与日程：${updatedItem.title}`,
  )
  if (isMoved)
    notifyOfItem(
      updatedItem,
      otherPeople.filter((id) => previousPeople.includes(id)),
      `${user.real_name}调整了日程时间：${updatedItem.title}`,
    )
}

export const notifyOfDeletion = ({ user }: Call, item: Occurrence) =>
  notifyOfItem(
    item,
    peopleOf(item).filter((id) => id !== user.id),
    `删除了日程：${item.title}（${user.real_name}）`,
  )

/** Tells users that somebody else has given them a task. */
export function notifyOfTask({ user }: Call, item: ScheduleItem, task: Pick<SubTask, 'host' | 'content'>, previousTask?: SubTask) {
  const previousHosts = idsOf(previousTask?.host ?? '')
  const newHosts = idsOf(task.host).filter((id) => id !== user.id && !previousHosts.includes(id))
  notifyOfItem(nextOccurrence(item), newHosts, `${user.real_name}给您分配了子任务：${task.content}`, 31)
}

/** The matter's own log tells of its records, but not of private ones. */
export function logRecordActivity(call: Call, { type, linkid, is_private, title }: ScheduleItem, action: string) {
  if (type && !is_private) logMatterActivity(call, { type, matter: { id: linkid } }, action, title)
}

registerComments(SCHEDULE_LINKTYPE, (call, id) => {
  const item = itemOf(call, 'view', { id })
  const { comment, del } = accessToItem(item, call.user)!
  const mention = (people: number[]) =>
    notifyOfItem(nextOccurrence(item), people, `${call.user.real_name}在评论中提到了您：${item.title}`, 31)
  return { add: comment, del, mention }
})
