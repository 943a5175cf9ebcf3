import courts from '../../../src/data/court-list.json' with { type: 'json' }
import { dayMark } from '../../../src/data/publicHolidays.ts'
import type { CaseType } from '../../../src/domain/matters/caseTypes.ts'
import { addDays } from '../../../src/domain/time/days.ts'
import { lunarText } from '../../../src/domain/time/lunar.ts'
import { caseProcedures } from '../../matters/caseParts.ts'
import { trials } from '../../matters/court/hearings.ts'
import { type Case, cases } from '../../matters/matters.ts'
import type { Org } from '../../organisation/orgs.ts'
import type { User } from '../../people/accounts.ts'
import { addItem, dayOf, items, type ScheduleItem, shiftTime } from '../../schedule/items.ts'
import { queryRows } from '../../storage/db.ts'
import { now } from '../../time.ts'

export const addHours = (time: string, hours: number) =>
  `${time.slice(0, 11)}${String(Number(time.slice(11, 13)) + hours).padStart(2, '0')}${time.slice(13)}`

const courtNames = new Map(courts.map(({ code, cname }) => [code, cname]))

/** The authority that handles a case of this district, with the number of the case there. Appeals go to the court above. */
export function createProcedureData(district: string, type: CaseType, process_code: string, since: string, serial: number) {
  const code = process_code === 'second' ? district.slice(0, 3) : district
  const unit_name = courtNames.get(code)!
  if (process_code === 'prosecution') return { anhao: '', unit_name: unit_name.replace('法院', '检察院') }
  // The city's government reviews the decisions of its authorities.
  if (process_code === 'review') return { anhao: '', unit_name: `${unit_name.slice(0, 3)}人民政府` }
  const kind = process_code === 'execution' ? '执' : '民民民刑行'[type - 1] + (process_code === 'second' ? '终' : '初')
  return { anhao: `（${since.slice(0, 4)}）${code}${kind}${serial}号`, unit_type: 1, unit_name }
}

export const courtrooms = ['第三法庭', '第五法庭', '第八法庭', '第二法庭']

/** Whether a day lies between the eve of Spring Festival and its seventh day. */
const isSpringFestival = (day: string) => [1, 0, -1, -2, -3, -4, -5, -6].some((days) => lunarText(addDays(day, days)) === '春节')

/** Whether a day is a weekend or a holiday. The first days of both new years are off, even while the holidays are not published yet. */
export const isDayOff = (day: string) =>
  new Date(day).getUTCDay() % 6 === 0 || dayMark(day) === '休' || day.slice(5) < '01-04' || isSpringFestival(day)

/** The holidays of a year that take a weekday: no meeting takes place on them. */
export const weekdayHolidaysFrom = (firstDay: string) =>
  Array.from({ length: 366 }, (_, at) => addDays(firstDay, at)).filter((day) => new Date(day).getUTCDay() % 6 && isDayOff(day))

/** Moves a hearing away from days off: a past one to an earlier day, a coming one to a later day. */
export const moveToWorkday = (time: string): string =>
  isDayOff(dayOf(time)) ? moveToWorkday(shiftTime(time, time < now() ? -1 : 1)) : time

/** The open cases of a lawyer that wait for a hearing. */
export const casesAwaitingHearing = ({ id }: User): Case[] =>
  cases.all({ user_id: id, g_status: 1 }, 'ORDER BY id LIMIT 40').filter((matter) => {
    const [procedure, laterProcedure] = caseProcedures.all({ cid: matter.id })
    const { unit_name, trial_time, cj_time } = procedure!.data
    return ['一审', '二审'].includes(matter.process_text) && unit_name && !trial_time && !cj_time && !laterProcedure
  })

/** The ids of those who have something to do between two times. */
export const busyIdsBetween = (from: string, to: string) =>
  queryRows<ScheduleItem>(`SELECT huser, assit FROM ${items.name} WHERE htime < ? AND (htime >= ? OR endtime > ?)`, [
    to,
    from,
    from,
  ]).flatMap(({ huser, assit }) => [String(huser), ...assit.split(',')])

/** Adds a hearing to the schedule and to its case: a coming one to the procedure, a past one as a record. */
export function seedHearing(
  firm: Org,
  { id: cid, case_name }: Case,
  courtroom: string,
  item: Pick<ScheduleItem, 'htime' | 'huser'> & Partial<ScheduleItem>,
) {
  const { htime, huser } = item
  const endtime = addHours(htime, 3)
  // A lawyer cannot be in two places at the same time.
  const busyIds = busyIdsBetween(htime, endtime)
  if (busyIds.includes(String(huser))) return
  const assit = (item.assit ?? '')
    .split(',')
    .filter((id) => !busyIds.includes(id))
    .join()
  const { id: related_process_id, data } = caseProcedures.find({ cid })!
  const isOver = htime < now()
  const address = `${data.unit_name}${courtroom}`
  if (isOver) trials.insert({ cid, start_time: htime, type: 3, lawyers: huser, address })
  else caseProcedures.update(related_process_id, { data: { ...data, trial_time: htime } })
  addItem({
    org_id: firm.id,
    title: `开庭-${case_name}`,
    content: `${address}，提前半小时到场`,
    type: 1,
    linkid: cid,
    related_process_id,
    endtime,
    hstatus: isOver ? 1 : 0,
    ...item,
    assit,
  })
}
