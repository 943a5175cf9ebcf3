import type { Call } from '../call.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { type User, users } from '../people/accounts.ts'
import { commentsOn } from '../people/comments.ts'
import { notify } from '../people/notices.ts'
import { accessToItem, idsOf, itemOf, peopleOf } from './access.ts'
import { SCHEDULED, type ScheduleItem, type SubTask } from './items.ts'
import { nowOf, type Occurrence } from './occurrences.ts'
import { linksOf, shownTime } from './shown.ts'

/** Both open the item: 4 for news of the item itself, 31 for a comment or a task in it. */
type Kind = 4 | 31

/** Tells people of an item on its day, if they may open it. */
export function tell(item: Occurrence, people: number[], action: string, kind: Kind = 4): User[] {
  const dataFor = (user: User) => ({
    [kind === 4 ? 'rcode' : 'record_rcode']: item.rcode,
    org_id: item.org_id,
    repeat_modify_date: item.repeat_rule && item.date,
    htime_text: shownTime(item.htime, item),
    link_title: linksOf([item], user)(item)?.name ?? '',
  })
  const told = people.flatMap((id) => users.get(id) ?? []).filter((user) => accessToItem(item, user))
  for (const user of told) notify(user.id, { category: 2, type: kind, typet_text: '日程', action, data: dataFor(user) })
  return told
}

/** Colleagues hear when somebody else puts them into an item or moves it. */
export function tellOfChange({ user }: Call, next: Occurrence, former?: Occurrence) {
  const others = peopleOf(next).filter((id) => id !== user.id)
  const known = former ? peopleOf(former) : []
  const isMoved = former && (former.htime !== next.htime || former.endtime !== next.endtime)
  tell(
    next,
    others.filter((id) => !known.includes(id)),
    `${user.real_name}邀请您参与日程：${next.title}`,
  )
  if (isMoved)
    tell(
      next,
      others.filter((id) => known.includes(id)),
      `${user.real_name}调整了日程时间：${next.title}`,
    )
}

export const tellOfDeletion = ({ user }: Call, item: Occurrence) =>
  tell(
    item,
    peopleOf(item).filter((id) => id !== user.id),
    `删除了日程：${item.title}（${user.real_name}）`,
  )

/** Tells users that somebody else has given them a task. */
export function tellOfTask({ user }: Call, item: ScheduleItem, task: Pick<SubTask, 'host' | 'content'>, former?: SubTask) {
  const known = idsOf(former?.host ?? '')
  const added = idsOf(task.host).filter((id) => id !== user.id && !known.includes(id))
  tell(nowOf(item), added, `${user.real_name}给您分配了子任务：${task.content}`, 31)
}

/** The matter's own log tells of its records, but not of private ones. */
export function logRecord(call: Call, { type, linkid, is_private, title }: ScheduleItem, deed: string) {
  if (type && !is_private) logMatterActivity(call, { type, matter: { id: linkid } }, deed, title)
}

commentsOn(SCHEDULED, (call, id) => {
  const item = itemOf(call, 'see', { id })
  const { comment, del } = accessToItem(item, call.user)!
  const mention = (people: number[]) => tell(nowOf(item), people, `${call.user.real_name}在评论中提到了您：${item.title}`, 31)
  return { add: comment, del, mention }
})
