import { addDays } from '../../src/domain/time/days.ts'
import { orgIdsOf } from '../matters/access/scope.ts'
import { type User, users } from '../people/accounts.ts'
import { refuse } from '../refusal.ts'
import { isSigned, randomName, readSetting, saveSetting, signText } from '../storage/secrets.ts'
import { ownItems } from './access.ts'
import { LONGEST_CONTENT } from './forms.ts'
import { dayOf } from './items.ts'
import { type Listed, type On, occurrencesUpTo, today } from './occurrences.ts'

const keyName = (id: number) => `calendar ${id}`
const signedText = (id: number) => keyName(id) + (readSetting(keyName(id)) ?? '')
/** The address of a user's calendar for other programs. Nobody can guess it, and it needs no session. */
export const calendarPath = ({ id }: User) => `calendar/${id}-${signText(signedText(id))}.ics`
/** Gives the calendar a new address; the former one no longer works. */
export const changeCalendarPath = (id: number) => saveSetting(keyName(id), randomName())

/** The user to whom such an address belongs. */
export function subscriber(name: string): User | undefined {
  const [, id = '', signature = ''] = /^(\d+)-([\da-f]+)\.ics$/.exec(name) ?? []
  return isSigned(signedText(Number(id)), signature) ? users.get(id) : undefined
}

/** Escapes a text for iCalendar: any line break becomes a backslash and "n", other control characters are removed. */
const escaped = (text: string) =>
  text
    .replace(/[\\;,]/g, '\\$&')
    .replace(/\r\n?|[\n\x85\u2028\u2029]/g, '\\n')
    .replace(/\p{Cc}/gu, '')
/** "2026-04-07 14:00" of the firm's own zone in UTC: "20260407T060000Z". */
const moment = (time: string) => `${new Date(`${time.replace(' ', 'T')}:00+08:00`).toISOString().slice(0, 19).replace(/[-:]/g, '')}Z`
const date = (day: string) => day.replaceAll('-', '')

const bytesOf = (code: number) => (code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4)
/** Breaks lines of more than 75 bytes, as iCalendar demands; the next line begins with a blank. */
function folded(line: string): string {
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

function event({ rcode, date: day, allday, htime, endtime, title, content, created_at }: On<Listed>): string[] {
  const times = allday
    ? [`DTSTART;VALUE=DATE:${date(dayOf(htime))}`, `DTEND;VALUE=DATE:${date(addDays(dayOf(endtime), 1))}`]
    : [`DTSTART:${moment(htime)}`, ...(endtime ? [`DTEND:${moment(endtime)}`] : [])]
  return [
    'BEGIN:VEVENT',
    `UID:${rcode}-${date(day)}`,
    `DTSTAMP:${moment(created_at.slice(0, 16))}`,
    ...times,
    `SUMMARY:${escaped(title)}`,
    ...(content ? [`DESCRIPTION:${escaped(content)}`] : []),
    'END:VEVENT',
  ]
}

/** Limits for the items in the file and the letters of their contents, so that other programs can read it. */
const MOST = 5000
const MOST_LETTERS = 2_000_000

/** The items from three months ago to a year ahead. The period is halved until everything in it is within the limits. */
function daysAround(user: User): On<Listed>[] {
  const own = ownItems(user, orgIdsOf(user))
  for (let [back, ahead] = [92, 365]; ahead; [back, ahead] = [back >> 1, ahead >> 1]) {
    const days = occurrencesUpTo(MOST, addDays(today(), -back), addDays(today(), ahead), own, LONGEST_CONTENT)
    if (days && days.reduce((sum, { content }) => sum + content.length, 0) <= MOST_LETTERS) return days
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
    ...daysAround(user).flatMap(event),
    'END:VCALENDAR',
    '',
  ]
    .map(folded)
    .join('\r\n')
