import { refuse } from '../call.ts'
import { anyOf, rows, table } from '../db.ts'
import type { MatterType } from '../matters/matters.ts'
import { now, type Org, type User, users, wholeOrg } from '../people/accounts.ts'
import { randomName } from '../secrets.ts'

/** A change of the done mark: of one day, of a day and all later ones, or of the whole series. */
interface Mark {
  date: string
  reach: 1 | 2 | 3
  hstatus: 0 | 1
}

export interface ScheduleItem {
  id: number
  rcode: string
  org_id: number
  title: string
  content: string
  /** What it belongs to; 0 for nothing. */
  type: 0 | MatterType
  linkid: number
  /** "YYYY-MM-DD HH:mm"; an end may be missing. */
  htime: string
  endtime: string
  /** Host and assistants. */
  huser: number
  assit: number[]
  /** Nothing, or how it comes again. */
  repeat_rule: '' | 'day' | 'week' | 'month'
  marks: Mark[]
  created_at: string
}
export const schedule = table<ScheduleItem>(
  'schedule',
  {
    rcode: 'text',
    org_id: 'integer',
    title: 'text',
    content: 'text',
    type: 'integer',
    linkid: 'integer',
    htime: 'text',
    endtime: 'text',
    huser: 'integer',
    assit: 'json',
    repeat_rule: 'text',
    marks: 'json',
    created_at: 'text',
  },
  ['unique rcode', 'org_id, htime', 'huser', 'type, linkid'],
)

export const addItem = (item: Partial<ScheduleItem>) =>
  schedule.insert({
    content: '',
    type: 0,
    linkid: 0,
    endtime: '',
    assit: [],
    repeat_rule: '',
    marks: [],
    ...item,
    rcode: randomName(),
    created_at: now(),
  })

const DAY = 86_400_000
const dayOf = (text: string) => Date.parse(`${text.slice(0, 10)}T00:00:00Z`)
const textOf = (day: number) => new Date(day).toISOString().slice(0, 10)

const comesOn: Record<string, (start: number, day: number) => boolean> = {
  '': (start, day) => day === start,
  day: () => true,
  week: (start, day) => (day - start) % (7 * DAY) === 0,
  month: (start, day) => new Date(day).getUTCDate() === new Date(start).getUTCDate(),
}

/** The days between two dates, both included, on which an item takes place. */
function daysOf({ htime, repeat_rule }: ScheduleItem, from: string, to: string): string[] {
  const start = dayOf(htime)
  const days: string[] = []
  for (let day = Math.max(dayOf(from), start); day <= dayOf(to); day += DAY) if (comesOn[repeat_rule]!(start, day)) days.push(textOf(day))
  return days
}

/** The last mark that reaches this day counts. */
const statusOn = ({ marks }: ScheduleItem, date: string) =>
  marks.findLast((mark) => mark.reach === 3 || (mark.reach === 2 ? date >= mark.date : date === mark.date))?.hstatus ?? 0

const takesPart = (user: User) => (item: ScheduleItem) => item.huser === user.id || item.assit.includes(user.id)
const PART = 'huser = ? OR EXISTS (SELECT 1 FROM json_each(assit) WHERE value = ?)'
const names = (ids: number[]) =>
  ids
    .map((id) => users.get(id)?.real_name)
    .filter(Boolean)
    .join('、')

/** An item as it stands on one of its days. */
const occurrence = (item: ScheduleItem, date: string) => ({
  ...item,
  date,
  hstatus: statusOn(item, date),
  htime_text: date + item.htime.slice(10),
  endtime_text: item.endtime && (item.repeat_rule ? date + item.endtime.slice(10) : item.endtime),
  huser_text: names([item.huser]),
  assit_text: names(item.assit),
  repeat_id: item.repeat_rule ? item.id : 0,
})

/** What takes place in a period, in order of time: the user's own, or that which the whole organisation keeps. */
export function itemsBetween(from: string, to: string, user: User, org?: Org) {
  const [whose, values] = org ? [`org_id ${anyOf}`, [JSON.stringify(wholeOrg(org))]] : [PART, [user.id, user.id]]
  const found = rows<Record<string, unknown>>(
    `SELECT * FROM schedule WHERE (${whose}) AND htime <= ? AND (repeat_rule <> '' OR htime >= ?)`,
    [...values, `${to} 99`, from],
  )
  return found
    .map(schedule.read)
    .flatMap((item) => daysOf(item, from, to).map((date) => occurrence(item, date)))
    .sort((a, b) => a.htime_text.localeCompare(b.htime_text))
}

/** How much the user has still to do: overdue and today's. */
export function openItems(user: User): number {
  const today = now().slice(0, 10)
  const found = rows<Record<string, unknown>>(`SELECT * FROM schedule WHERE (${PART})`, [user.id, user.id])
  return found
    .map(schedule.read)
    .filter((item) =>
      item.repeat_rule ? daysOf(item, today, today).length && !statusOn(item, today) : !statusOn(item, item.htime.slice(0, 10)),
    ).length
}

/** Marks an item as done or open again. */
export function markItem(rcode: string, user: User, data: Record<string, string>) {
  const item = schedule.find({ rcode })
  if (!item || !takesPart(user)(item)) refuse('日程不存在或无权限操作')
  const reach = item.repeat_rule ? (Number(data.repeat_modify_type) as Mark['reach']) || 1 : 3
  const mark: Mark = { date: data.repeat_modify_date || item.htime.slice(0, 10), reach, hstatus: data.hstatus === '1' ? 1 : 0 }
  schedule.update(item.id, { marks: [...item.marks, mark] })
}
