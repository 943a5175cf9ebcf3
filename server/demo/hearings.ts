import { caseProcesses } from '../matters/caseParts.ts'
import { trials } from '../matters/court/hearings.ts'
import { type Case, cases } from '../matters/matters.ts'
import { now, type Org, type User } from '../people/accounts.ts'
import { addItem, type ScheduleItem } from '../schedule/items.ts'

export const hoursLater = (time: string, hours: number) =>
  `${time.slice(0, 11)}${String(Number(time.slice(11, 13)) + hours).padStart(2, '0')}${time.slice(13)}`

/** Where the cases are heard. */
export const courtrooms = [
  ['杭州市西湖区人民法院', '第三法庭'],
  ['杭州市余杭区人民法院', '第五法庭'],
  ['浙江省杭州市中级人民法院', '第八法庭'],
  ['杭州市滨江区人民法院', '第二法庭'],
] as const

/** The open cases of a lawyer that wait for a hearing. */
export const heardSoon = ({ id }: User): Case[] =>
  cases
    .all({ user_id: id, g_status: 1 }, 'ORDER BY id LIMIT 40')
    .filter(({ type, process_text }) => type !== 3 && ['一审', '二审'].includes(process_text))

/** A hearing stands in the schedule and in its case: with its procedure while it is to come, as a record once it is over. */
export function seedHearing(
  firm: Org,
  { id: cid, case_name }: Case,
  [court, room]: readonly [string, string],
  item: Pick<ScheduleItem, 'htime' | 'huser'> & Partial<ScheduleItem>,
) {
  const { htime, huser } = item
  const procedure = caseProcesses.find({ cid })!
  const { unit_name = court, trial_time } = procedure.data as { unit_name?: string; trial_time?: string }
  const isOver = htime < now()
  if (isOver || trial_time) trials.insert({ cid, start_time: htime, type: 3, lawyers: huser, address: `${unit_name}${room}` })
  caseProcesses.update(procedure.id, { data: { ...procedure.data, unit_name, ...(!isOver && { trial_time: trial_time ?? htime }) } })
  addItem({
    ...{ org_id: firm.id, title: `开庭-${case_name}`, content: `${unit_name}${room}，提前半小时到场`, type: 1, linkid: cid },
    ...{ related_process_id: procedure.id, endtime: hoursLater(htime, 3), hstatus: Number(isOver) },
    ...item,
  })
}
