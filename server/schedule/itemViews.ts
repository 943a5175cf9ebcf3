import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { CalendarEntry, ListedItem } from '../../src/domain/schedule/entries.ts'
import type { HandlingRecord } from '../../src/domain/schedule/handling.ts'
import type { Call } from '../call.ts'
import { files } from '../files/files.ts'
import { rightsOn } from '../matters/access/door.ts'
import { caseProcedures } from '../matters/caseParts.ts'
import { stages } from '../matters/handling/stages.ts'
import { type Matter, type MatterType, matterTables, tableNames } from '../matters/matters.ts'
import { yuan } from '../money/money.ts'
import { peopleChoices } from '../organisation/colleagues.ts'
import { orgs } from '../organisation/orgs.ts'
import { isStaff } from '../organisation/spaces.ts'
import type { User } from '../people/accounts.ts'
import { IN_LIST, queryRows } from '../storage/db.ts'
import { accessToItem, idsOf, peopleOf } from './access.ts'
import { dayOf, SCHEDULE_LINKTYPE, type ScheduleItem, subTasks } from './items.ts'
import { type ItemSummary, MAX_EXCERPT_LENGTH, type Occurrence, type OnDay } from './occurrences.ts'

/** Seconds since 1970 of a time in the firm's own zone; 0 for none. */
const toSeconds = (time: string) => (time ? Date.parse(`${time.replace(' ', 'T')}:00+08:00`) / 1000 : 0)
export const formatItemTime = (time: string, { allday }: Pick<ScheduleItem, 'allday'>) => (allday ? dayOf(time) : time)

/** Returns a function from ids joined by commas to names. One query finds the names for a whole list. */
function createNameLookup(idLists: string[]): (ids: string) => string {
  const uniqueLists = [...new Set(idLists)]
  const people = queryRows<{ id: number; real_name: string }>(`SELECT id, real_name FROM users WHERE id ${IN_LIST}`, [
    JSON.stringify(uniqueLists.flatMap(idsOf)),
  ])
  const nameById = new Map(people.map(({ id, real_name }) => [id, real_name]))
  const namesByList = new Map(
    uniqueLists.map((ids) => [
      ids,
      idsOf(ids)
        .flatMap((id) => nameById.get(id) ?? [])
        .join(),
    ]),
  )
  return (ids) => namesByList.get(ids) ?? ''
}
const createItemNameLookup = (list: ItemSummary[]) => createNameLookup(list.flatMap(({ huser, assit }) => [String(huser), assit]))

interface MatterLink {
  id: number
  code: string
  name: string
}
/**
 * The matters of a list's items, found by one query for each kind. Colleagues there always read the names, others only
 * while they may open them.
 */
export function createLinkLookup(list: ItemSummary[], user: User): (item: ItemSummary) => MatterLink | undefined {
  const links = new Map<string, MatterLink>()
  for (const type of [1, 2, 3] as MatterType[]) {
    const ids = new Set(list.filter((item) => item.type === type).map(({ linkid }) => linkid))
    if (!ids.size) continue
    const matters = queryRows<MatterLink & Matter>(
      `SELECT id, ${matterKinds[type].codeField} AS code, ${matterKinds[type].nameField} AS name, org_id, user_id FROM ${tableNames[type]} WHERE id ${IN_LIST}`,
      [JSON.stringify([...ids])],
    )
    const staffOrgIds = [...new Set(matters.map(({ org_id }) => org_id))].filter((id) => isStaff(user, orgs.get(id)!))
    for (const matter of matters)
      if (staffOrgIds.includes(matter.org_id) || rightsOn(type, matter, user)) links.set(`${type} ${matter.id}`, matter)
  }
  return ({ type, linkid }) => links.get(`${type} ${linkid}`)
}

/** The fields of an item in every list. Written out one by one, because that is faster for long lists. */
const commonFields = (item: OnDay<ItemSummary>, namesOf: (ids: string) => string) => ({
  id: item.id,
  rcode: item.rcode,
  title: item.title,
  content: item.content.slice(0, MAX_EXCERPT_LENGTH),
  type: item.type,
  linkid: item.linkid,
  stage: item.stage,
  hstatus: item.hstatus,
  allday: item.allday,
  is_private: item.is_private,
  color: item.color,
  huser: item.huser,
  huser_text: namesOf(String(item.huser)),
  assit: item.assit,
  assit_text: namesOf(item.assit),
  repeat_rule: item.repeat_rule,
  repeat_id: item.repeat_id,
  date: item.date.replaceAll('-', '/'),
  htime_text: formatItemTime(item.htime, item),
  // The end of an all-day item that lasts one day would only repeat its start.
  endtime_text: item.allday && dayOf(item.endtime) === dayOf(item.htime) ? '' : formatItemTime(item.endtime, item),
})

/** Rows of the calendars. */
export function toCalendarEntries(list: OnDay<ItemSummary>[]): CalendarEntry[] {
  const namesOf = createItemNameLookup(list)
  return list.map((item) =>
    Object.assign(commonFields(item, namesOf), {
      htime: toSeconds(item.htime),
      endtime: toSeconds(item.endtime),
      start_ymd: dayOf(item.htime),
      start_hi: item.htime.slice(11),
      end_ymd: dayOf(item.endtime),
      status: item.hstatus,
    }),
  )
}

/** Rows of the to-do list and of a matter's records: their times are texts. */
export function toRecordRows(list: Occurrence[], user: User): (HandlingRecord & ListedItem)[] {
  const namesOf = createItemNameLookup(list)
  const linkOf = createLinkLookup(list, user)
  return list.map((item) => {
    const link = linkOf(item)
    return Object.assign(commonFields(item, namesOf), {
      htime: formatItemTime(item.htime, item),
      endtime: formatItemTime(item.endtime, item),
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
export const toItemForm = ({ fee_cost, ...item }: Occurrence) => ({
  id: item.id,
  rcode: item.rcode,
  title: item.title,
  content: item.content,
  type: item.type,
  linkid: item.linkid,
  stage: item.stage,
  related_process_id: item.related_process_id,
  htime: toSeconds(item.htime),
  endtime: toSeconds(item.endtime),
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
export function toItemDetails(item: Occurrence, { user }: Pick<Call, 'user'>) {
  const tasks = subTasks.all({ record_id: item.id })
  const namesOf = createNameLookup(tasks.map(({ host }) => host))
  const link = createLinkLookup([item], user)(item)
  const matter = item.type && matterTables[item.type].get(item.linkid)
  const access = accessToItem(item, user)!
  return {
    ...toItemForm(item),
    stage_name: stages.get(item.stage)?.name ?? '',
    process_text: caseProcedures.get(item.related_process_id)?.process_text ?? '',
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
      .all({ file_type: 'casefile', linktype: SCHEDULE_LINKTYPE, linkid: item.id })
      .map(({ id, file_name, ext, save_path }) => ({ id, file_name, ext, save_path })),
    record_sub: tasks.map((task) => ({ ...task, host_text: namesOf(task.host) })),
    ...chatState(user),
  }
}
