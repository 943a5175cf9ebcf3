import { matterKinds } from '../../src/domain/matters/matters.ts'
import { readColor } from '../../src/domain/schedule/colors.ts'
import { isSameRule, readRule } from '../../src/domain/schedule/repeat/series.ts'
import { daysBetween } from '../../src/domain/time/days.ts'
import type { Call } from '../call.ts'
import { matterIn, matterOf } from '../matters/access/door.ts'
import { caseProcesses } from '../matters/caseParts.ts'
import { stages } from '../matters/handling/stages.ts'
import { type MatterType, matterTables } from '../matters/matters.ts'
import { orgs } from '../organisation/orgs.ts'
import { readDateTime, readDay, readFen, readFields, readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { type blankItem, dayOf, type ScheduleItem } from './items.ts'

/** The fields of the item's form. */
type Form = Omit<typeof blankItem, 'skipped' | 'repeat_id' | 'replaces'>
export type Fields = Partial<Form>

export const LONGEST_TITLE = 30
export const LONGEST_CONTENT = 3000
const LONGEST_RULE = 500
const LONGEST_INTERVAL = 9999
/** Days. */
const LONGEST_REPEATED = 366

function title(text: string): string {
  if (!text.trim()) refuse('请输入工作摘要')
  return text.length > LONGEST_TITLE ? refuse(`工作摘要不能超过${LONGEST_TITLE}个字`) : text
}

function minutes(text: string): number {
  const given = Number(text || 0)
  return given >= 0 && given < 1e9 ? Math.round(given) : refuse('耗时必须是数字')
}

const upTo = (longest: number, name: string) => (text: string) => (text.length > longest ? refuse(`${name}不能超过${longest}个字`) : text)
const flag = (text: string) => readInteger(text, { to: 1 }) as 0 | 1
/** For a to-do without a time the app sends 1970-01-01. */
const time = (text: string) => (text.startsWith('1970-01-01') ? '' : readDateTime(text))

const readers: { [F in keyof Form]: (text: string) => Form[F] } = {
  title,
  content: upTo(LONGEST_CONTENT, '工作详情'),
  type: (text) => readInteger(text, { to: 3 }) as 0 | MatterType,
  linkid: readInteger,
  stage: readInteger,
  related_process_id: readInteger,
  htime: time,
  endtime: time,
  remind_time: readDateTime,
  allday: flag,
  hstatus: flag,
  is_private: flag,
  huser: readInteger,
  assit: (text) => readIds(text).join(),
  time_cost: minutes,
  fee_cost: readFen,
  color: (text) => JSON.stringify(readColor(text)) ?? '',
  repeat_rule: upTo(LONGEST_RULE, '重复规则'),
  repeat_end_date: readDay,
}

/** The fields that a request contains; the others stay as they are. */
export const fieldsIn = (data: Call['data']): Fields => readFields(readers, data)

function checkRule(text: string) {
  if (!text) return
  const { interval } = readRule(text) ?? refuse('重复规则有误')
  if (interval > LONGEST_INTERVAL) refuse(`重复间隔不能超过${LONGEST_INTERVAL}`)
}

/** The fields that differ from the former ones. Refuses times that do not fit together. */
export function changesTo(former: Form, fields: Fields): Fields {
  const next = { ...former, ...fields }
  if (next.allday && next.htime) {
    next.htime = `${dayOf(next.htime)} 00:00`
    next.endtime = `${dayOf(next.endtime || next.htime)} 23:59`
  }
  if (next.endtime && next.endtime < next.htime) refuse('结束时间必须大于办理时间')
  if (next.repeat_rule && !next.htime) refuse('请选择开始时间')
  // Long occurrences overlap, and every day of a calendar shows all of them.
  if (next.repeat_rule && next.endtime && daysBetween(dayOf(next.htime), dayOf(next.endtime)) > LONGEST_REPEATED)
    refuse(`重复日程每次最长${LONGEST_REPEATED}天`)
  // Another matter has other stages and procedures.
  const isElsewhere = next.type !== former.type || next.linkid !== former.linkid
  for (const name of ['stage', 'related_process_id'] as const) if (isElsewhere && next[name] === former[name]) next[name] = 0

  const names = (Object.keys(readers) as (keyof Fields)[]).filter((name) => !isSame(name, former[name], next[name]))
  if (names.includes('repeat_rule')) checkRule(next.repeat_rule)
  const changes: Fields = Object.fromEntries(names.map((name) => [name, next[name]]))
  if (changes.repeat_end_date && changes.repeat_end_date < dayOf(next.htime)) refuse('重复结束必须大于办理时间')
  return changes
}

const isSame = (name: string, one: unknown, other: unknown) =>
  name === 'repeat_rule' && one && other ? isSameRule(String(one), String(other)) : one === other

/**
 * A record can only be linked to a matter where the user may add records, and only to that matter's stages and procedures. If it
 * had a matter before or has another author, the new matter must belong to the same organisation.
 */
export function checkLink(call: Call, { type, linkid, stage, related_process_id }: Form, former?: ScheduleItem) {
  if (type && (type !== former?.type || linkid !== former.linkid)) {
    const isOwn = former?.user_id === call.user.id
    const kept = former?.type ? matterTables[former.type].get(former.linkid) : isOwn ? undefined : former
    const opened = kept ? matterIn(orgs.get(kept.org_id)!, call, type, linkid) : matterOf(call, type, linkid)
    opened.rights.need(`add${matterKinds[type].right}Record`)
  }
  if (stage && stage !== former?.stage && !stages.find({ id: stage, type: type as MatterType, cid: linkid })) refuse('阶段不存在')
  if (!related_process_id || related_process_id === former?.related_process_id) return
  if (type !== 1 || caseProcesses.get(related_process_id)?.cid !== linkid) refuse('案件程序不存在')
}
