import { addDays } from '../../src/domain/time/days.ts'
import { orgIdsOf } from '../matters/access/scope.ts'
import { type User, users } from '../people/accounts.ts'
import { refuse } from '../refusal.ts'
import { isSigned, randomName, readSetting, saveSetting, signText } from '../storage/secrets.ts'
import { itemsOfParticipant } from './access.ts'
import { MAX_CONTENT_LENGTH } from './forms.ts'
import { dayOf } from './items.ts'
import { type ItemSummary, type OnDay, occurrencesUpTo, today } from './occurrences.ts'

const settingName = (id: number) => `calendar ${id}`
const signedText = (id: number) => settingName(id) + (readSetting(settingName(id)) ?? '')
/** The address of a user's calendar for other programs. Nobody can guess it, and it needs no session. */
export const calendarPath = ({ id }: User) => `calendar/${id}-${signText(signedText(id))}.ics`
/** Gives the calendar a new address; the former one no longer works. */
export const changeCalendarPath = (id: number) => saveSetting(settingName(id), randomName())

/** The user to whom such an address belongs. */
export function findSubscriber(fileName: string): User | undefined {
  const [, id = '', signature = ''] = /^(\d+)-([\da-f]+)\.ics$/.exec(fileName) ?? []
  return isSigned(signedText(Number(id)), signature) ? users.get(id) : undefined
}

/** Escapes a text for iCalendar: any line break becomes a backslash and "n", other control characters are removed. */
const escapeText = (text: string) =>
  text
    .replace(/[\\;,]/g, '\\$&')
    .replace(/\r\n?|[\n\x85\u2028\u2029]/g, '\\n')
    .replace(/\p{Cc}/gu, '')
/** "2026-04-07 14:00" of the firm's own zone in UTC: "20260407T060000Z". */
const toUtcTime = (time: string) => `${new Date(`${time.replace(' ', 'T')}:00+08:00`).toISOString().slice(0, 19).replace(/[-:]/g, '')}Z`
const toDateStamp = (day: string) => day.replaceAll('-', '')

const bytesOf = (code: number) => (code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4)
/** Breaks lines of more than 75 bytes, as iCalendar demands; the next line begins with a blank. */
function foldLine(line: string): string {
  let parts = ''
  let [start, bytes] = [0, 0]
  for (let at = 0; at < line.length; ) {
    const code = line.codePointAt(at)!
    const size = bytesOf(code)
    if (bytes + size > 74) {
      parts += `${line.slice(start, at)}\r\n `
      start = at
      bytes = 0
    }
    bytes += size
    at += code < 0x10000 ? 1 : 2
  }
  return parts + line.slice(start)
}

function toEventLines({ rcode, date: day, allday, htime, endtime, title, content, created_at }: OnDay<ItemSummary>): string[] {
  const times = allday
    ? [`DTSTART;VALUE=DATE:${toDateStamp(dayOf(htime))}`, `DTEND;VALUE=DATE:${toDateStamp(addDays(dayOf(endtime), 1))}`]
    : [`DTSTART:${toUtcTime(htime)}`, ...(endtime ? [`DTEND:${toUtcTime(endtime)}`] : [])]
  return [
    'BEGIN:VEVENT',
    `UID:${rcode}-${toDateStamp(day)}`,
    `DTSTAMP:${toUtcTime(created_at.slice(0, 16))}`,
    ...times,
    `SUMMARY:${escapeText(title)}`,
    ...(content ? [`DESCRIPTION:${escapeText(content)}`] : []),
    'END:VEVENT',
  ]
}

/** Limits for the items in the file and the letters of their contents, so that other programs can read it. */
const MAX_ITEMS = 5000
const MAX_TOTAL_LENGTH = 2_000_000

/** The items from three months ago to a year ahead. The period is halved until everything in it is within the limits. */
function itemsAroundToday(user: User): OnDay<ItemSummary>[] {
  const userItems = itemsOfParticipant(user, orgIdsOf(user))
  for (let [back, ahead] = [92, 365]; ahead; [back, ahead] = [back >> 1, ahead >> 1]) {
    const occurrences = occurrencesUpTo(MAX_ITEMS, addDays(today(), -back), addDays(today(), ahead), userItems, MAX_CONTENT_LENGTH)
    if (occurrences && occurrences.reduce((sum, { content }) => sum + content.length, 0) <= MAX_TOTAL_LENGTH) return occurrences
  }
  return refuse('日程过多，无法订阅')
}

/** The user's own items as an iCalendar file. */
export const calendarFile = (user: User): string =>
  [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Morvane//Schedule//ZH',
    'X-WR-CALNAME:Morvane日程',
    ...itemsAroundToday(user).flatMap(toEventLines),
    'END:VCALENDAR',
    '',
  ]
    .map(foldLine)
    .join('\r\n')
