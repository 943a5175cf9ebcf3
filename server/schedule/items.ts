import type { Series } from '../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../src/domain/time/days.ts'
import { copyFiles, removeFilesOf } from '../files/files.ts'
import type { MatterType } from '../matters/matters.ts'
import { comments } from '../people/comments.ts'
import { defineTable } from '../storage/db.ts'
import { randomName } from '../storage/secrets.ts'
import { now } from '../time.ts'

/**
 * An entry of somebody's schedule, and a record of the matter to which it belongs. A series is one row with the days
 * that it skips; an occurrence that was changed by itself is a row of its own. Times are texts of the firm's own zone.
 */
export interface ScheduleItem {
  id: number
  rcode: string
  org_id: number
  /** The user who added it. */
  user_id: number
  title: string
  content: string
  /** The kind of matter to which it belongs; 0 for none. */
  type: 0 | MatterType
  linkid: number
  stage: number
  related_process_id: number
  /** "YYYY-MM-DD HH:mm", of a series those of its first day; empty for none. */
  htime: string
  endtime: string
  remind_time: string
  allday: number
  /** 0 to do, 1 done. */
  hstatus: 0 | 1
  is_private: number
  huser: number
  /** The ids of those who help, joined by commas. */
  assit: string
  /** Minutes. */
  time_cost: number
  /** Whole fen. */
  fee_cost: number
  color: string
  repeat_rule: string
  repeat_end_date: string
  skipped: string[]
  /** The series to which it belongs; its own id for the series itself, 0 for a single item. */
  repeat_id: number
  /** The day of the series that this row replaces. */
  replaces: string
  /** The series from which this earlier part was cut off. */
  cut_from: number
  /** The last day of the item or series; empty if that is the day on which it starts. */
  until: string
  created_at: string
}
export const items = defineTable<ScheduleItem>(
  'schedule_items',
  {
    rcode: 'text',
    org_id: 'integer',
    user_id: 'integer',
    title: 'text',
    content: 'text',
    type: 'integer',
    linkid: 'integer',
    stage: 'integer',
    related_process_id: 'integer',
    htime: 'text',
    endtime: 'text',
    remind_time: 'text',
    allday: 'integer',
    hstatus: 'integer',
    is_private: 'integer',
    huser: 'integer',
    assit: 'text',
    time_cost: 'integer',
    fee_cost: 'integer',
    color: 'text',
    repeat_rule: 'text',
    repeat_end_date: 'text',
    skipped: 'json',
    repeat_id: 'integer',
    replaces: 'text',
    cut_from: 'integer',
    until: 'text',
    created_at: 'text',
  },
  [
    'unique rcode',
    'org_id, htime, huser, assit',
    'org_id, until',
    'org_id, hstatus, huser, assit',
    'type, linkid, htime',
    'repeat_id, replaces',
    'cut_from',
    'repeat_rule, remind_time',
  ],
)

type ItemData = Omit<ScheduleItem, 'id' | 'rcode' | 'org_id' | 'user_id' | 'cut_from' | 'until' | 'created_at'>
export const blankItem: ItemData = {
  title: '',
  content: '',
  type: 0,
  linkid: 0,
  stage: 0,
  related_process_id: 0,
  htime: '',
  endtime: '',
  remind_time: '',
  allday: 0,
  hstatus: 0,
  is_private: 0,
  huser: 0,
  assit: '',
  time_cost: 0,
  fee_cost: 0,
  color: '',
  repeat_rule: '',
  repeat_end_date: '',
  skipped: [],
  repeat_id: 0,
  replaces: '',
}

const OPEN_END = '9999-12-31'
export const dayOf = (time: string) => time.slice(0, 10)
/** The same time of day, so many days later; no time stays none. */
export const shiftTime = (time: string, days: number) => time && addDays(dayOf(time), days) + time.slice(10)

/** The days on which an item takes place. */
export const daysOf = ({
  htime,
  repeat_rule,
  repeat_end_date,
  skipped,
}: Pick<ScheduleItem, 'htime' | 'repeat_rule' | 'repeat_end_date' | 'skipped'>): Series => ({
  first: dayOf(htime),
  last: repeat_end_date,
  rule: repeat_rule,
  skipped,
})

function latestDay({ htime, endtime, repeat_rule, repeat_end_date }: ScheduleItem): string {
  if (!htime) return ''
  const length = endtime ? daysBetween(dayOf(htime), dayOf(endtime)) : 0
  if (repeat_rule) return repeat_end_date ? addDays(repeat_end_date, length) : OPEN_END
  return length ? dayOf(endtime) : ''
}

const noLink: Partial<ScheduleItem> = { type: 0, linkid: 0, stage: 0, related_process_id: 0 }
/** Sets the fields that follow from others: a series has no matter, and its `repeat_id` is its own id. */
function withDerivedFields(item: ScheduleItem): ScheduleItem {
  const isLinked = item.type && item.linkid && !item.repeat_rule
  return { ...item, ...(!isLinked && noLink), until: latestDay(item), ...(item.repeat_rule && { repeat_id: item.id }) }
}

export function addItem(values: Partial<ScheduleItem> & Pick<ScheduleItem, 'org_id' | 'title' | 'huser'>): ScheduleItem {
  const item = items.insert({ ...blankItem, user_id: values.huser, created_at: now(), ...values, rcode: randomName() })
  return changeRow(item, {})
}

/** Every change of a stored row comes through here. */
export function changeRow(item: ScheduleItem, changes: Partial<ScheduleItem>): ScheduleItem {
  const { id, ...values } = withDerivedFields({ ...item, ...changes })
  items.update(id, values)
  return { id, ...values }
}

/** A part of an item's work. */
export interface SubTask {
  id: number
  record_id: number
  content: string
  /** 0 open, 1 done. */
  status: number
  /** The ids of those who do it, joined by commas. */
  host: string
}
export const subTasks = defineTable<SubTask>(
  'schedule_subtasks',
  { record_id: 'integer', content: 'text', status: 'integer', host: 'text' },
  ['record_id'],
)

/** The `linktype` of schedule items for comments and files. */
export const SCHEDULE_LINKTYPE = 4

export function removeItem(id: number) {
  subTasks.remove({ record_id: id })
  comments.remove({ linktype: SCHEDULE_LINKTYPE, linkid: id })
  removeFilesOf('casefile', SCHEDULE_LINKTYPE, 'SELECT ?', [id])
  items.remove({ id })
}

/** Copies an item with its tasks, comments and files. */
export function copyItem({ id, ...item }: ScheduleItem, changes: Partial<ScheduleItem>): ScheduleItem {
  const copy = addItem({ ...item, ...changes })
  for (const { id: _id, ...task } of subTasks.all({ record_id: id })) subTasks.insert({ ...task, record_id: copy.id })
  for (const { id: _id, ...comment } of comments.all({ linktype: SCHEDULE_LINKTYPE, linkid: id }))
    comments.insert({ ...comment, linkid: copy.id })
  const owner = { file_type: 'casefile', linktype: SCHEDULE_LINKTYPE } as const
  copyFiles({ ...owner, linkid: id }, { ...owner, linkid: copy.id })
  return copy
}
