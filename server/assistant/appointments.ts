import { dateLabel } from '../../src/domain/time/times.ts'
import { rightsOn } from '../matters/access/door.ts'
import { comingHearings } from '../matters/court/hearings.ts'
import type { Case } from '../matters/matters.ts'
import { itemsHere } from '../schedule/access.ts'
import { makeItem } from '../schedule/changes.ts'
import { LONGEST_TITLE } from '../schedule/forms.ts'
import { dayOf, type ScheduleItem } from '../schedule/items.ts'
import { type Listed, type On, occurrencesBetween, today } from '../schedule/occurrences.ts'
import { shownTime } from '../schedule/shown.ts'
import { now } from '../time.ts'
import { casesNamed } from './cases.ts'
import { asksForSchedule, titleIn, wantsChange, wantsItem, wantsOtherLead, wantsReminder } from './questions.ts'
import { namesOtherDay } from './when.ts'
import { firstOf, listed, plain, type Question, type Reply, said, timeLabel } from './words.ts'

/** The case that a title names, if only one matches and the user may add records to it. */
function caseToLink(title: string, question: Question): Case | undefined {
  const { found, total } = casesNamed(title, question)
  const [named] = found
  return named && total === 1 && rightsOn(1, named, question.call.user)?.may('addCaseRecord') ? named : undefined
}

const HOUR = 3_600_000
/** An hour before, or 9:00 for a whole day; empty if that has passed. */
function reminderFor(day: string, time: string | undefined): string {
  const reminder = time ? now(new Date(Date.parse(`${day}T${time}:00+08:00`) - HOUR)).slice(0, 16) : `${day} 09:00`
  return reminder > now().slice(0, 16) ? reminder : ''
}

/** Tells of an item that was just entered. */
export function tellItem({ rcode, title, content, ...item }: ScheduleItem, caseName?: string): Reply {
  const htime = shownTime(item.htime, item)
  const ends = !item.allday && item.endtime ? `至${item.endtime.slice(11)}` : ''
  const points = [
    `时间：${timeLabel(htime)}${ends || (item.allday ? ' 全天' : '')}`,
    ...(item.remind_time ? [`提醒：${timeLabel(item.remind_time)}`] : []),
    ...(caseName ? [`案件：${plain(caseName)}`] : []),
  ]
  return { type: 2, text: listed(`已新建日程“${plain(title)}”`, points), card: { rcode, title, content, htime } }
}

const example = '例如“提醒我明天下午3点开庭”'

/** Adds the appointment that a question asks for to the schedule; undefined if it asks for none. */
export function enterItem(question: Question): Reply | undefined {
  const { call, text, when, note } = question
  if (wantsChange(text, !!when.days)) return said('助手只能新建日程，取消或更改请在日程页操作。')
  if (!wantsItem(text)) return undefined
  if (/每个?(?:天|日|周|星期|礼拜|月|年)|连续.{1,3}[天日周]/.test(text)) return said('助手只能新建单次日程，重复的日程请在日程页新建。')
  if (wantsOtherLead(text)) return said('助手只能提前一小时提醒，其他提醒时间请在日程页设置。')
  const { days: [day, last] = [], time, endTime } = when
  const title = titleIn(when.rest)
  const isDay = day !== undefined && day === last && !namesOtherDay(title, day, today())
  note(`识别为新建日程，日期：${isDay ? dateLabel(day) : '未识别'}，时间：${time ?? '全天'}`)
  if (!isDay) return said(`${day ? '助手只能新建一天的日程，' : ''}请写明是哪一天，${example}。`)
  if (day < today()) return said(`${dateLabel(day)}已经过去，请重新写明日期，${example}。`)

  const linked = caseToLink(title, question)
  const form = {
    title: title.slice(0, LONGEST_TITLE).trim() || '日程',
    content: text,
    htime: `${day} ${time ?? '00:00'}`,
    endtime: endTime ? `${day} ${endTime}` : '',
    allday: time ? '0' : '1',
    remind_time: wantsReminder(text) ? reminderFor(day, time) : '',
    ...(linked && { type: '1', linkid: String(linked.id) }),
  }
  const item = makeItem({ ...call, data: form })
  note('已保存到日程')
  return tellItem(item, linked?.case_name)
}

/** Hearings of the user's cases that nobody has put into the schedule. */
function otherHearings({ call }: Question, [first, last]: [string, string], items: On<Listed>[]) {
  const known = new Set(items.map(({ type, linkid, date }) => `${type} ${linkid} ${date}`))
  const coming = comingHearings(call, false) as { id: number; case_name: string; trial_time: string }[]
  return coming
    .map(({ id, case_name, trial_time: at }) => ({ id, at, day: dayOf(at), title: `开庭，${case_name}` }))
    .filter(({ id, day }) => day >= first && day <= last && !known.has(`1 ${id} ${day}`))
}

/** Lists the appointments, or only the hearings, of the days in a question. */
export function tellDays(question: Question): Reply | undefined {
  const { call, text, when, note } = question
  if (!when.days || !asksForSchedule(text)) return undefined
  const [first, last] = when.days
  const items = occurrencesBetween(first, last, itemsHere(call, false))
  const hearings = text.includes('开庭') ? otherHearings(question, when.days, items) : []
  const all = [...items.map((item) => ({ at: shownTime(item.htime, item), title: item.title })), ...hearings].sort((one, other) =>
    one.at.localeCompare(other.at),
  )
  const [word, asked] = /日程|安排/.test(text) ? ['日程', all] : ['开庭', all.filter(({ title }) => /开庭|庭审/.test(title))]
  const days = first === last ? dateLabel(first) : `${dateLabel(first)}至${dateLabel(last)}`
  note(`识别为查询${word}，${days}，找到${asked.length}项`)
  if (!asked.length) return said(`${days}没有${word}${all.length ? `，有${all.length}项其他日程` : ''}。`)
  // For a single day the lines do not repeat the date.
  const time = (at: string) => (at.startsWith(first) && first === last ? at.slice(11) || '全天' : timeLabel(at))
  const points = asked.map(({ at, title }) => `${time(at)} ${plain(title)}`)
  return said(listed(`${days}有${asked.length}项${word}`, firstOf(points, points.length, '项')))
}
