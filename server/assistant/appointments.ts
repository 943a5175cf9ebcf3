import { timestampOf } from '../../src/domain/time/clock.ts'
import { addDays } from '../../src/domain/time/days.ts'
import { dateLabel } from '../../src/domain/time/times.ts'
import type { Call } from '../call.ts'
import { rightsOn } from '../matters/access/door.ts'
import { comingHearings } from '../matters/court/hearings.ts'
import type { Case } from '../matters/matters.ts'
import { itemsInSpace } from '../schedule/access.ts'
import { createItem } from '../schedule/changes.ts'
import { MAX_TITLE_LENGTH } from '../schedule/forms.ts'
import { dayOf, type ScheduleItem } from '../schedule/items.ts'
import { formatItemTime } from '../schedule/itemViews.ts'
import { type ItemSummary, type OnDay, occurrencesBetween, today } from '../schedule/occurrences.ts'
import { now } from '../time.ts'
import { findNamedCases } from './cases.ts'
import {
  asksAnything,
  asksForAllItems,
  asksForSchedule,
  asksWhen,
  caseNamesIn,
  titleIn,
  wantsChange,
  wantsItem,
  wantsOtherLead,
  wantsReminder,
} from './questions.ts'
import { beginsWithTime, namesOtherDay, type When, whenIn } from './when.ts'
import { escapeMarkdown, formatList, limitPoints, MAX_POINTS, type Question, type Reply, textReply, timeLabel } from './words.ts'

/** The case that a title names, if only one matches and the user may add records to it. */
export function findCaseToLink(title: string, question: Question): Case | undefined {
  const { matches, total } = findNamedCases(title, question)
  const [match] = matches
  return match && total === 1 && rightsOn(1, match, question.call.user)?.may('addCaseRecord') ? match : undefined
}

const HOUR = 3_600_000
/** An hour before, or at the start if that is less than an hour away; at 9:00 for a whole day. Empty if that has passed. */
function reminderFor(day: string, time: string | undefined): string {
  const start = `${day} ${time ?? '09:00'}`
  const hourBefore = now(new Date(timestampOf(start) - HOUR)).slice(0, 16)
  return [...(time ? [hourBefore] : []), start].find((reminder) => reminder > now().slice(0, 16)) ?? ''
}

/** "12月28日 星期一 09:30至11:00", "12月28日 星期一至12月30日 星期三 全天" */
function periodLabel({ htime, endtime, allday }: Pick<ItemSummary, 'htime' | 'endtime' | 'allday'>): string {
  const label = (time: string) => timeLabel(formatItemTime(time, { allday }))
  const isOneDay = dayOf(htime) === dayOf(endtime)
  const endText = !endtime || (allday && isOneDay) ? '' : `至${isOneDay ? endtime.slice(11) : label(endtime)}`
  return `${label(htime)}${endText}${allday ? ' 全天' : ''}`
}

/** Tells of an item that was just entered. */
export function replyWithItem({ rcode, title, content, ...item }: ScheduleItem, caseName?: string): Reply {
  const htime = formatItemTime(item.htime, item)
  const points = [
    `时间：${periodLabel(item)}`,
    ...(item.remind_time ? [`提醒：${timeLabel(item.remind_time)}`] : []),
    ...(caseName ? [`案件：${escapeMarkdown(caseName)}`] : []),
  ]
  return { type: 2, text: formatList(`已新建日程“${escapeMarkdown(title)}”`, points), card: { rcode, title, content, htime } }
}

const example = '例如“提醒我明天下午3点开庭”'

/** "提醒我3点给当事人打电话，明天开庭" and "提醒我准备下周三开庭的材料" leave open which day is meant. */
function daysOfItem({ text, when }: Question): When['days'] {
  if (beginsWithTime(text)) return when.days ? undefined : [today(), today()]
  return whenIn(text.replace(/准备(?:[^，。；]*?的|(?!好)[^，。；]*)/, ''), today()).days && when.days
}

/** Adds the appointment that a question asks for to the schedule; undefined if it asks for none. */
export function enterItem(question: Question): Reply | undefined {
  const { call, text, when, note } = question
  // A day that is over belongs to the facts of a legal question: "去年3月1日提醒过对方还款，现在可以起诉".
  const task = when.days && when.days[1] >= today() ? when.rest : undefined
  if (wantsChange(text, task)) return textReply('助手只能新建日程，取消或更改请在日程页操作。')
  if (!wantsItem(text, task)) return undefined
  if (/每个?(?:天|日|周|星期|礼拜|月|年)|连续.{1,3}[天日周]/.test(text))
    return textReply('助手只能新建单次日程，重复的日程请在日程页新建。')
  if (wantsOtherLead(text)) return textReply('助手只能提前一小时提醒，其他提醒时间请在日程页设置。')
  const { time, endTime } = when
  const [day, last] = daysOfItem(question) ?? []
  const title = titleIn(when.rest)
  const isSingleDay = day !== undefined && day === last && !namesOtherDay(title, day, today())
  note(`识别为新建日程，日期：${isSingleDay ? dateLabel(day) : '未识别'}，时间：${time ?? '全天'}`)
  if (!isSingleDay) return textReply(`${day ? '助手只能新建一天的日程，' : ''}请写明是哪一天，${example}。`)
  const start = `${day} ${time ?? ''}`.trim()
  if (day < today() || (time && wantsReminder(text) && start < now()))
    return textReply(`${timeLabel(start)}已经过去，请重新写明时间，${example}。`)

  const linkedCase = findCaseToLink(title, question)
  const form = {
    title: title.slice(0, MAX_TITLE_LENGTH).trim() || '日程',
    content: text,
    htime: `${day} ${time ?? '00:00'}`,
    endtime: endTime ? `${day} ${endTime}` : '',
    allday: time ? '0' : '1',
    remind_time: wantsReminder(text) ? reminderFor(day, time) : '',
    ...(linkedCase && { type: '1', linkid: String(linkedCase.id) }),
  }
  const item = createItem({ ...call, data: form })
  note('已保存到日程')
  return replyWithItem(item, linkedCase?.case_name)
}

/** "下周三九点半开庭" asks nothing, so it may be meant for the schedule. */
export function suggestItem({ text, fileText, when: { days, time } }: Question): Reply | undefined {
  const isToCome = time && days && days[0] >= today()
  return isToCome && !fileText && !asksAnything(text)
    ? textReply(`要新建日程，请写“提醒我${escapeMarkdown(text.replace(/^我/, ''))}”。`)
    : undefined
}

/** Hearings of the user's cases that nobody has put into the schedule. */
function unscheduledHearings(call: Call, first: string, last: string, items: OnDay<ItemSummary>[]) {
  const scheduledKeys = new Set(items.map(({ type, linkid, date }) => `${type} ${linkid} ${date}`))
  const hearings = comingHearings(call, false) as { id: number; case_name: string; trial_time: string }[]
  return hearings
    .map(({ id, case_name, trial_time: at }) => ({ id, at, day: dayOf(at), period: timeLabel(at), title: `开庭，${case_name}` }))
    .filter(({ id, day }) => day >= first && day <= last && !scheduledKeys.has(`1 ${id} ${day}`))
}

/** The user's appointments and hearings in order of time. */
export function appointmentsBetween(call: Call, first: string, last: string) {
  const items = occurrencesBetween(first, last, itemsInSpace(call, false))
  const scheduled = items.map((item) => ({ at: formatItemTime(item.htime, item), period: periodLabel(item), title: item.title }))
  return [...scheduled, ...unscheduledHearings(call, first, last, items)].sort((one, other) => one.at.localeCompare(other.at))
}

/** "我什么时候开庭" is about the next weeks. A question with a file or an unknown name is not, nor is "开庭要带什么材料". */
const comingWeeks = ({ text, fileText, when }: Question): [string, string] | undefined =>
  fileText || !asksWhen(text) || caseNamesIn(when.rest).length ? undefined : [today(), addDays(today(), 30)]

/** Lists the appointments, or only the hearings, of the days in a question. */
export function replyWithDays(question: Question): Reply | undefined {
  const { call, text, when, note } = question
  const requestedDays = asksForSchedule(text) ? (when.days ?? comingWeeks(question)) : undefined
  if (!requestedDays) return undefined
  const [first, last] = requestedDays
  const appointments = appointmentsBetween(call, first, last)
  const [word, requestedAppointments] = asksForAllItems(text)
    ? ['日程', appointments]
    : ['开庭', appointments.filter(({ title }) => /开庭|庭审/.test(title))]
  // "这周还有什么安排" asks from today on. A week or a month with too many items begins today too: the list would end before.
  const isLongList =
    last >= addDays(first, 6) && requestedAppointments.length > MAX_POINTS && requestedAppointments.some(({ at }) => at >= today())
  if (first < today() && last >= today() && (/还有|剩/.test(text) || isLongList))
    return replyWithDays({ ...question, when: { ...when, days: [today(), last] } })
  const days = first === last ? dateLabel(first) : `${dateLabel(first)}至${dateLabel(last)}`
  note(`识别为查询${word}，${days}，找到${requestedAppointments.length}项`)
  if (!requestedAppointments.length) {
    const others = appointments.length ? `，有${appointments.length}项其他日程` : ''
    return textReply(`${days}您没有${word}${others}。`)
  }
  // For a single day the lines do not repeat the date.
  const time = (at: string) => (at.startsWith(first) && first === last ? at.slice(11) || '全天' : timeLabel(at))
  const points = requestedAppointments.map(({ at, title }) => `${time(at)} ${escapeMarkdown(title)}`)
  return textReply(formatList(`${days}您有${requestedAppointments.length}项${word}`, limitPoints(points, points.length, '项')))
}
