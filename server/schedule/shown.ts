import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { CalendarEntry, ListedItem } from '../../src/domain/schedule/entries.ts'
import type { HandlingRecord } from '../../src/domain/schedule/handling.ts'
import type { Call } from '../call.ts'
import { files } from '../files/files.ts'
import { rightsOn } from '../matters/access/door.ts'
import { caseProcesses } from '../matters/caseParts.ts'
import { stages } from '../matters/handling/stages.ts'
import { type Matter, type MatterType, matterTables, tableNames } from '../matters/matters.ts'
import { yuan } from '../money/money.ts'
import { peopleChoices } from '../organisation/colleagues.ts'
import { orgs } from '../organisation/orgs.ts'
import { isStaff } from '../organisation/spaces.ts'
import type { User } from '../people/accounts.ts'
import { IN_LIST, queryRows } from '../storage/db.ts'
import { accessToItem, idsOf, peopleOf } from './access.ts'
import { dayOf, SCHEDULED, type ScheduleItem, subTasks } from './items.ts'
import { BEGINNING, type Listed, type Occurrence, type On } from './occurrences.ts'

/** Seconds since 1970 of a time in the firm's own zone; 0 for none. */
const seconds = (time: string) => (time ? Date.parse(`${time.replace(' ', 'T')}:00+08:00`) / 1000 : 0)
export const shownTime = (time: string, { allday }: Pick<ScheduleItem, 'allday'>) => (allday ? dayOf(time) : time)

/** Returns a function from ids joined by commas to names. One query finds the names for a whole list. */
function namesOf(joined: string[]): (ids: string) => string {
  const given = [...new Set(joined)]
  const found = queryRows<{ id: number; real_name: string }>(`SELECT id, real_name FROM users WHERE id ${IN_LIST}`, [
    JSON.stringify(given.flatMap(idsOf)),
  ])
  const names = new Map(found.map(({ id, real_name }) => [id, real_name]))
  const told = new Map(
    given.map((ids) => [
      ids,
      idsOf(ids)
        .flatMap((id) => names.get(id) ?? [])
        .join(),
    ]),
  )
  return (ids) => told.get(ids) ?? ''
}
const peopleIn = (list: Listed[]) => namesOf(list.flatMap(({ huser, assit }) => [String(huser), assit]))

interface Link {
  id: number
  code: string
  name: string
}
/**
 * The matters of a list's items, found by one query for each kind. Colleagues there always read the names, others only
 * while they may open them.
 */
export function linksOf(list: Listed[], user: User): (item: Listed) => Link | undefined {
  const found = new Map<string, Link>()
  for (const type of [1, 2, 3] as MatterType[]) {
    const ids = new Set(list.filter((item) => item.type === type).map(({ linkid }) => linkid))
    if (!ids.size) continue
    const matters = queryRows<Link & Matter>(
      `SELECT id, ${matterKinds[type].codeField} AS code, ${matterKinds[type].nameField} AS name, org_id, user_id FROM ${tableNames[type]} WHERE id ${IN_LIST}`,
      [JSON.stringify([...ids])],
    )
    const own = [...new Set(matters.map(({ org_id }) => org_id))].filter((id) => isStaff(user, orgs.get(id)!))
    for (const matter of matters) if (own.includes(matter.org_id) || rightsOn(type, matter, user)) found.set(`${type} ${matter.id}`, matter)
  }
  return ({ type, linkid }) => found.get(`${type} ${linkid}`)
}

/** The fields of an item in every list. Written out one by one, because that is faster for long lists. */
const common = (item: On<Listed>, names: (ids: string) => string) => ({
  id: item.id,
  rcode: item.rcode,
  title: item.title,
  content: item.content.slice(0, BEGINNING),
  type: item.type,
  linkid: item.linkid,
  stage: item.stage,
  hstatus: item.hstatus,
  allday: item.allday,
  is_private: item.is_private,
  color: item.color,
  huser: item.huser,
  huser_text: names(String(item.huser)),
  assit: item.assit,
  assit_text: names(item.assit),
  repeat_rule: item.repeat_rule,
  repeat_id: item.repeat_id,
  date: item.date.replaceAll('-', '/'),
  htime_text: shownTime(item.htime, item),
  endtime_text: shownTime(item.endtime, item),
})

/** Rows of the calendars. */
export function entries(list: On<Listed>[]): CalendarEntry[] {
  const names = peopleIn(list)
  return list.map((item) =>
    Object.assign(common(item, names), {
      htime: seconds(item.htime),
      endtime: seconds(item.endtime),
      start_ymd: dayOf(item.htime),
      start_hi: item.htime.slice(11),
      end_ymd: dayOf(item.endtime),
      status: item.hstatus,
    }),
  )
}

/** Rows of the to-do list and of a matter's records: their times are texts. */
export function recordRows(list: Occurrence[], user: User): (HandlingRecord & ListedItem)[] {
  const names = peopleIn(list)
  const links = linksOf(list, user)
  return list.map((item) => {
    const link = links(item)
    return Object.assign(common(item, names), {
      htime: shownTime(item.htime, item),
      endtime: shownTime(item.endtime, item),
      ...(link && { linkid_info: { id: link.id, code: link.code, linkid_text: link.name } }),
    })
  })
}

/** Whether reminders reach the user by chat. */
export const chatState = ({ bind_wxgz, wx_openid, wxnotify }: User) => ({
  bind_wxgz: Boolean(bind_wxgz),
  bind_wxun: Boolean(wx_openid),
  wxnotify: wxnotify ?? 0,
})

/** The fields of the item's form, as they stand on this day. */
export const formFields = ({ fee_cost, ...item }: Occurrence) => ({
  id: item.id,
  rcode: item.rcode,
  title: item.title,
  content: item.content,
  type: item.type,
  linkid: item.linkid,
  stage: item.stage,
  related_process_id: item.related_process_id,
  htime: seconds(item.htime),
  endtime: seconds(item.endtime),
  remind_time: item.remind_time,
  allday: item.allday,
  hstatus: item.hstatus,
  is_private: item.is_private,
  huser: item.huser,
  assit: item.assit,
  time_cost: item.time_cost,
  fee_cost: yuan(fee_cost),
  color: item.color,
  repeat_rule: item.repeat_rule,
  repeat_end_date: item.repeat_end_date,
  repeat_id: item.repeat_id,
})

/** An item with all that its page shows. */
export function detailsOf(item: Occurrence, { user }: Pick<Call, 'user'>) {
  const tasks = subTasks.all({ record_id: item.id })
  const names = namesOf(tasks.map(({ host }) => host))
  const link = linksOf([item], user)(item)
  const matter = item.type && matterTables[item.type].get(item.linkid)
  const access = accessToItem(item, user)!
  return {
    ...formFields(item),
    stage_name: stages.get(item.stage)?.name ?? '',
    process_text: caseProcesses.get(item.related_process_id)?.process_text ?? '',
    linkid_id_info:
      item.type && link
        ? { id: link.id, code: link.code, [item.type === 1 ? 'linkid_text' : matterKinds[item.type].nameField]: link.name }
        : {},
    org_id: item.org_id,
    may_edit: Number(access.edit),
    may_comment: Number(access.comment),
    may_open_link: Number(!matter || Boolean(rightsOn(item.type as MatterType, matter, user))),
    teammembers_list: peopleChoices(orgs.get(item.org_id)!, peopleOf(item)),
    case_file: files
      .all({ file_type: 'casefile', linktype: SCHEDULED, linkid: item.id })
      .map(({ id, file_name, ext, save_path }) => ({ id, file_name, ext, save_path })),
    record_sub: tasks.map((task) => ({ ...task, host_text: names(task.host) })),
    ...chatState(user),
  }
}
