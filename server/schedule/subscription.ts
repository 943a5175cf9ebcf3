import { addDays } from '../../src/domain/schedule/days.ts'
import { placesOf } from '../matters/scope.ts'
import { type User, users } from '../people/accounts.ts'
import { isSigned, keepSetting, randomName, setting, signed } from '../secrets.ts'
import { ownItems } from './access.ts'
import { dayOf } from './items.ts'
import { type Occurrence, occurrencesBetween, today } from './occurrences.ts'

const keyName = (id: number) => `calendar ${id}`
const signedText = (id: number) => keyName(id) + (setting(keyName(id)) ?? '')
/** The address of a user's calendar for other programs. Nobody can guess it, and it needs no session. */
export const calendarPath = ({ id }: User) => `calendar/${id}-${signed(signedText(id))}.ics`
/** The former address opens nothing from now on. */
export const changeCalendarPath = (id: number) => keepSetting(keyName(id), randomName())

/** The user to whom such an address belongs. */
export function subscriber(name: string): User | undefined {
  const [, id = '', signature = ''] = /^(\d+)-([\da-f]+)\.ics$/.exec(name) ?? []
  return isSigned(signedText(Number(id)), signature) ? users.get(id) : undefined
}

/** Every kind of line break becomes the written one; other control characters have no place in a calendar. */
const escaped = (text: string) =>
  text
    .replace(/[\\;,]/g, '\\$&')
    .replace(/\r\n?|[\n\x85\u2028\u2029]/g, '\\n')
    .replace(/\p{Cc}/gu, '')
/** "2026-04-07 14:00" of the firm's own zone in UTC: "20260407T060000Z". */
const moment = (time: string) => `${new Date(`${time.replace(' ', 'T')}:00+08:00`).toISOString().slice(0, 19).replace(/[-:]/g, '')}Z`
const date = (day: string) => day.replaceAll('-', '')

/** No line is longer than 75 bytes; the rest goes on behind a blank. */
function folded(line: string): string {
  const parts = ['']
  for (const character of line) {
    if (Buffer.byteLength(parts.at(-1)! + character) > 74) parts.push('')
    parts[parts.length - 1] += character
  }
  return parts.join('\r\n ')
}

function event({ rcode, date: day, allday, htime, endtime, title, content, created_at }: Occurrence): string[] {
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

/** What the user takes part in, from three months back to a year ahead, as iCalendar. */
export function calendarFile(user: User): string {
  const days = occurrencesBetween(addDays(today(), -92), addDays(today(), 365), ownItems(user, placesOf(user)))
  return [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Morvane//Schedule//ZH',
    'X-WR-CALNAME:Morvane日程',
    ...days.flatMap(event),
    'END:VCALENDAR',
    '',
  ]
    .map(folded)
    .join('\r\n')
}
