import type { Preservation as PreservationRow } from '../../../src/domain/matters/court/renewals.ts'
import type { Call } from '../../call.ts'
import { yuan } from '../../money/money.ts'
import { colleaguesOf } from '../../organisation/colleagues.ts'
import { orgs } from '../../organisation/orgs.ts'
import { rightsOf } from '../../organisation/rights.ts'
import { type User, users } from '../../people/accounts.ts'
import { sendByChat, sendByEmail } from '../../people/letters.ts'
import { readDay, readFen, readRecords, readText } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { defineTable, queryRow, queryRows } from '../../storage/db.ts'
import { pageBounds, toPage } from '../../storage/paging.ts'
import { now } from '../../time.ts'
import { matterOf, rightsOn } from '../access/door.ts'
import { recordsInSpace } from '../access/scope.ts'
import { parties } from '../caseParts.ts'
import { caseRecords, choiceReader } from '../cases/records.ts'
import { type Case, cases, workers } from '../matters.ts'

/** Property that a court has sealed, until a day before which the seal can be renewed. */
interface Preservation {
  id: number
  cid: number
  /** Who recorded it and is reminded. */
  user_id: number
  applicant: string
  respondent: string
  p_type: number
  /** Whole fen. */
  bq_amount: number
  cf_date: string
  /** When the seal ends. */
  cf_d_date: string
  /** The renewals, and the end of the latest. */
  xf_date: { xf_date: string; xf_d_date: string }[]
  xf_d_date: string
  remind_date: string
  /** 1 chat, 2 e-mail, 3 both. */
  remind_type: number
  /** The `remind_date` for which a reminder was sent last. */
  reminded?: string
  unit: string
  judge: string
  cds_num: string
  status: number
  remark: string
}
export const preservations = defineTable<Preservation>(
  'preservations',
  {
    cid: 'integer',
    user_id: 'integer',
    applicant: 'text',
    respondent: 'text',
    p_type: 'integer',
    bq_amount: 'integer',
    cf_date: 'text',
    cf_d_date: 'text',
    xf_date: 'json',
    xf_d_date: 'text',
    remind_date: 'text',
    remind_type: 'integer',
    reminded: 'text',
    unit: 'text',
    judge: 'text',
    cds_num: 'text',
    status: 'integer',
    remark: 'text',
  },
  ['cid', 'remind_date'],
)

const kinds: Record<number, string> = {
  1: '银行存款',
  2: '房屋',
  3: '土地使用权',
  4: '车辆',
  5: '机器设备',
  6: '其他动产',
  7: '股权',
  8: '其他财产权',
}
const states = ['未执行', '执行中', '已执行']
const reminderWays: Record<number, (typeof sendByEmail)[]> = { 1: [sendByChat], 2: [sendByEmail], 3: [sendByChat, sendByEmail] }

const toRow = (record: Preservation): PreservationRow => ({
  ...record,
  bq_amount: yuan(record.bq_amount ?? 0),
  xf_date: record.xf_date?.length ? JSON.stringify(record.xf_date) : '',
  p_type_text: kinds[record.p_type] ?? '',
  status_text: states[record.status] ?? '',
})

/** Refuses a reminder after the end of the seal: `remindOfRenewals` would never send it. */
const readDayWithinSeal = (text: string, { id, data }: Call) => {
  const { cf_d_date, xf_d_date, remind_date } = { ...preservations.get(id), ...data }
  const end = xf_d_date || cf_d_date
  return end && readDay(remind_date) > readDay(end) ? refuse('续封日期不能晚于查封到期日') : readDay(text)
}

export const preservationRecords = caseRecords({
  records: preservations,
  word: '财产保全',
  rights: ['addCaseProperty', 'editCaseProperty', 'delCaseProperty'],
  fields: {
    applicant: readText,
    respondent: readText,
    p_type: choiceReader(kinds),
    bq_amount: readFen,
    cf_date: readDay,
    cf_d_date: readDayWithinSeal,
    xf_date: (text) => readRecords(text).map(({ xf_date, xf_d_date }) => ({ xf_date: readDay(xf_date), xf_d_date: readDay(xf_d_date) })),
    xf_d_date: readDayWithinSeal,
    remind_date: readDayWithinSeal,
    remind_type: choiceReader(reminderWays),
    unit: readText,
    judge: readText,
    cds_num: readText,
    status: choiceReader(states),
    remark: readText,
  },
  requiredFields: { applicant: '申请人', respondent: '被申请人', p_type: '财产类型', bq_amount: '保全金额' },
  toRow,
  title: ({ p_type }) => kinds[p_type] ?? '',
  initialValues: ({ user }) => ({ user_id: user.id }),
})

/** Choices of the form. For a case also its claimants as applicants and its respondents. */
export function preservationChoices(call?: Call) {
  const caseParties = call ? parties.all({ cid: matterOf(call, 1).matter.id }) : []
  // The tens digit of `c_type` is the side: 1 claimant, 2 respondent.
  const namesOnSide = (side: number) =>
    caseParties
      .filter(({ c_type }) => Math.floor(c_type / 10) % 10 === side)
      .map(({ name }) => name)
      .join('、')
  return { p_type_arr: kinds, status_arr: states, applicant: namesOnSide(1), respondent: namesOnSide(2) }
}

const SEAL_END = "coalesce(nullif(p.xf_d_date, ''), p.cf_d_date)"

/** One page of the preservations in the space's cases, the user's own or all. Seals that end first come first. */
export function preservationsInSpace(call: Call) {
  const { data } = call
  const visiblePreservations = recordsInSpace(1, 'p.cid', call, data.isTeam === '1')
  const { size, offset } = pageBounds(data)
  const total = queryRow<{ count: number }>(
    `SELECT count(*) AS count FROM preservations p WHERE ${visiblePreservations.text}`,
    visiblePreservations.values,
  )!.count
  const rows = queryRows<Record<string, unknown>>(
    `SELECT p.*, c.case_name, c.case_code FROM preservations p JOIN cases c ON c.id = p.cid WHERE ${visiblePreservations.text}
     ORDER BY ${SEAL_END} LIMIT ? OFFSET ?`,
    [...visiblePreservations.values, size, offset],
  )
  return toPage(
    rows.map((it) => toRow(preservations.toRecord(it))),
    total,
    data,
  )
}

/** The role of a case's hosts. */
const HOST = 6

/** The people to remind of a seal: its author, else the case's hosts, else the managers. The author is often the only host. */
function reminderRecipients(matter: Case, authorId: number): User[] {
  const hosts = workers.all({ type: 1, matter_id: matter.id, role_id: HOST }).map(({ user_id }) => user_id)
  const managers = colleaguesOf(orgs.get(matter.org_id)!).flatMap(({ id, role }) => (rightsOf(role).manages ? id : []))
  const withAccess = (ids: number[]) => ids.map((id) => users.get(id)!).filter((user) => rightsOn(1, matter, user))
  return [[authorId], hosts, managers].map(withAccess).find(({ length }) => length) ?? []
}

/** Sends the reminders that are due: once for each `remind_date`, and not after the seal has ended. */
export function remindOfRenewals(today = now().slice(0, 10)) {
  const duePreservations = queryRows<Preservation & { case_name: string; ends: string }>(
    `SELECT p.*, c.case_name, ${SEAL_END} AS ends FROM preservations p JOIN cases c ON c.id = p.cid
     WHERE p.remind_date > '' AND p.remind_date <= ? AND p.remind_date IS NOT p.reminded AND ${SEAL_END} >= ?`,
    [today, today],
  )
  for (const { id, cid, user_id, remind_type, remind_date, p_type, case_name, ends } of duePreservations) {
    const neutralText = `${kinds[p_type]}的查封将于${ends}到期，请及时申请续封`
    for (const user of reminderRecipients(cases.get(cid)!, user_id))
      for (const send of reminderWays[remind_type] ?? [])
        send(user, `${case_name}：${neutralText}`, `${neutralText}。激活邮箱后，邮件会写明案件名称。`)
    preservations.update(id, { reminded: remind_date })
  }
}
