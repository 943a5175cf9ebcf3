import { matterKinds } from '../../src/domain/matters/matters.ts'
import { readColour } from '../../src/domain/schedule/colours.ts'
import { isSameRule, readRule } from '../../src/domain/schedule/repeat/series.ts'
import { daysBetween } from '../../src/domain/time/days.ts'
import type { Call } from '../call.ts'
import { matterIn, matterOf } from '../matters/access/door.ts'
import { caseProcedures } from '../matters/caseParts.ts'
import { stages } from '../matters/handling/stages.ts'
import { type MatterType, matterTables } from '../matters/matters.ts'
import { orgs } from '../organisation/orgs.ts'
import { readDateTime, readDay, readFen, readFields, readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { type blankItem, dayOf, type ScheduleItem } from './items.ts'

/** The fields of the item's form. */
type ItemForm = Omit<typeof blankItem, 'skipped' | 'repeat_id' | 'replaces'>
export type ItemFields = Partial<ItemForm>

export const MAX_TITLE_LENGTH = 30
export const MAX_CONTENT_LENGTH = 3000
const MAX_RULE_LENGTH = 500
const MAX_INTERVAL = 9999
/** The limit for each occurrence of a series. */
const MAX_OCCURRENCE_DAYS = 366

function readTitle(text: string): string {
  if (!text.trim()) refuse('请输入工作摘要')
  return text.length > MAX_TITLE_LENGTH ? refuse(`工作摘要不能超过${MAX_TITLE_LENGTH}个字`) : text
}

function readMinutes(text: string): number {
  const minutes = Number(text || 0)
  return minutes >= 0 && minutes < 1e9 ? Math.round(minutes) : refuse('耗时必须是数字')
}

const limitText = (maxLength: number, label: string) => (text: string) =>
  text.length > maxLength ? refuse(`${label}不能超过${maxLength}个字`) : text
const readFlag = (text: string) => readInteger(text, { to: 1 }) as 0 | 1
/** For a to-do without a time the app sends 1970-01-01. */
const readTime = (text: string) => (text.startsWith('1970-01-01') ? '' : readDateTime(text))

const readers: { [F in keyof ItemForm]: (text: string) => ItemForm[F] } = {
  title: readTitle,
  content: limitText(MAX_CONTENT_LENGTH, '工作详情'),
  type: (text) => readInteger(text, { to: 3 }) as 0 | MatterType,
  linkid: readInteger,
  stage: readInteger,
  related_process_id: readInteger,
  htime: readTime,
  endtime: readTime,
  remind_time: readDateTime,
  allday: readFlag,
  hstatus: readFlag,
  is_private: readFlag,
  huser: readInteger,
  assit: (text) => readIds(text).join(),
  time_cost: readMinutes,
  fee_cost: readFen,
  color: (text) => JSON.stringify(readColour(text)) ?? '',
  repeat_rule: limitText(MAX_RULE_LENGTH, '重复规则'),
  repeat_end_date: readDay,
}

/** The fields that a request contains; the others stay as they are. */
export const readItemFields = (data: Call['data']): ItemFields => readFields(readers, data)

function checkRule(text: string) {
  if (!text) return
  const { interval } = readRule(text) ?? refuse('重复规则有误')
  if (interval > MAX_INTERVAL) refuse(`重复间隔不能超过${MAX_INTERVAL}`)
}

/** The fields that differ from the former ones. Refuses times that do not fit together. */
export function changesTo(previousItem: ItemForm, fields: ItemFields): ItemFields {
  const updatedItem = { ...previousItem, ...fields }
  if (updatedItem.allday && updatedItem.htime) {
    updatedItem.htime = `${dayOf(updatedItem.htime)} 00:00`
    updatedItem.endtime = `${dayOf(updatedItem.endtime || updatedItem.htime)} 23:59`
  }
  if (updatedItem.endtime && updatedItem.endtime < updatedItem.htime) refuse('结束时间必须大于办理时间')
  if (updatedItem.repeat_rule && !updatedItem.htime) refuse('请选择开始时间')
  // Long occurrences overlap, and every day of a calendar shows all of them.
  if (
    updatedItem.repeat_rule &&
    updatedItem.endtime &&
    daysBetween(dayOf(updatedItem.htime), dayOf(updatedItem.endtime)) > MAX_OCCURRENCE_DAYS
  )
    refuse(`重复日程每次最长${MAX_OCCURRENCE_DAYS}天`)
  // Another matter has other stages and procedures.
  const hasOtherMatter = updatedItem.type !== previousItem.type || updatedItem.linkid !== previousItem.linkid
  for (const name of ['stage', 'related_process_id'] as const)
    if (hasOtherMatter && updatedItem[name] === previousItem[name]) updatedItem[name] = 0

  const changedNames = (Object.keys(readers) as (keyof ItemFields)[]).filter(
    (name) => !isSameValue(name, previousItem[name], updatedItem[name]),
  )
  if (changedNames.includes('repeat_rule')) checkRule(updatedItem.repeat_rule)
  const changes: ItemFields = Object.fromEntries(changedNames.map((name) => [name, updatedItem[name]]))
  if (changes.repeat_end_date && changes.repeat_end_date < dayOf(updatedItem.htime)) refuse('重复结束必须大于办理时间')
  return changes
}

const isSameValue = (name: string, one: unknown, other: unknown) =>
  name === 'repeat_rule' && one && other ? isSameRule(String(one), String(other)) : one === other

/**
 * A record can only be linked to a matter where the user may add records, and only to that matter's stages and procedures. If it
 * had a matter before or has another author, the new matter must belong to the same organisation.
 */
export function checkLink(call: Call, { type, linkid, stage, related_process_id }: ItemForm, previousItem?: ScheduleItem) {
  if (type && (type !== previousItem?.type || linkid !== previousItem.linkid)) {
    const isOwn = previousItem?.user_id === call.user.id
    const homeRecord = previousItem?.type ? matterTables[previousItem.type].get(previousItem.linkid) : isOwn ? undefined : previousItem
    const opened = homeRecord ? matterIn(orgs.get(homeRecord.org_id)!, call, type, linkid) : matterOf(call, type, linkid)
    opened.rights.need(`add${matterKinds[type].rightNoun}Record`)
  }
  if (stage && stage !== previousItem?.stage && !stages.find({ id: stage, type: type as MatterType, cid: linkid })) refuse('阶段不存在')
  if (!related_process_id || related_process_id === previousItem?.related_process_id) return
  if (type !== 1 || caseProcedures.get(related_process_id)?.cid !== linkid) refuse('案件程序不存在')
}
