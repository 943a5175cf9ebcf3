import { type Frequency, isSameRule, type RepeatRule, readRule, weekdays } from './series'

const weekdayLabels = ['周一', '周二', '周三', '周四', '周五', '周六', '周日']
const weekdayLabel = (code: string) => weekdayLabels[weekdays.indexOf(code)] ?? ''

const numberedOptions = (count: number, unit: string) =>
  Array.from({ length: count }, (_, at) => ({ label: `${at + 1}${unit}`, value: at + 1 }))
/** The options of a custom rule. */
export const weekdayOptions = weekdays.map((value) => ({ label: weekdayLabel(value), value }))
export const monthOptions = numberedOptions(12, '月')
export const dateOptions = numberedOptions(31, '日')
export const repeatUnits: Record<Frequency, string> = { DAILY: '天', WEEKLY: '周', MONTHLY: '月', YEARLY: '年' }

/** How far a change of one day of a series reaches. */
export type RepeatScope = 1 | 2 | 3
export const repeatScopes: { value: RepeatScope; label: string }[] = [
  { value: 1, label: '此日程' },
  { value: 2, label: '此日程及以后日程' },
  { value: 3, label: '所有日程' },
]

export interface RepeatChoice {
  label: string
  /** The rule as a JSON text. Empty for "永不", and for a custom rule until it is built. */
  rule: string
}
export const NEVER = 0
export const CUSTOM_RULE = 7

const presetRule = (freq: Frequency, byDay = '', byMonth = '', byMonthDay = '') =>
  JSON.stringify({ freq, interval: 1, byDay, byMonth, byMonthDay })

/** The eight ways to repeat an item that starts on this day. */
export function repeatChoices(start: string): RepeatChoice[] {
  const [, month, date] = start.slice(0, 10).split('-').map(Number)
  const weekday = weekdays[(new Date(start.slice(0, 10)).getUTCDay() + 6) % 7] ?? ''
  return [
    { label: '永不', rule: '' },
    { label: '每天', rule: presetRule('DAILY') },
    { label: '每周一至周五', rule: presetRule('WEEKLY', 'MO,TU,WE,TH,FR') },
    { label: '每周六、周日', rule: presetRule('WEEKLY', 'SA,SU') },
    { label: `每周（${weekdayLabel(weekday)}）`, rule: presetRule('WEEKLY', weekday) },
    { label: `每月（${date}日）`, rule: presetRule('MONTHLY', '', '', String(date)) },
    { label: `每年（${month}月${date}日）`, rule: presetRule('YEARLY', '', String(month), String(date)) },
    { label: '自定义', rule: '' },
  ]
}

/** The number of the choice that has this rule. */
export function findRepeatChoice(rule: string, start: string): number {
  if (!rule) return NEVER
  const at = repeatChoices(start).findIndex((choice) => choice.rule && isSameRule(choice.rule, rule))
  return at > 0 ? at : CUSTOM_RULE
}

/** A custom rule as a JSON text. */
export const toRuleText = ({ freq, interval, byDay, byMonthDay, byMonth }: RepeatRule): string =>
  JSON.stringify({ freq, interval, byDay: byDay.join(), byMonthDay: byMonthDay.join(), byMonth: byMonth.join() })

const toDatesText = (list: number[]) => list.map((date) => `${date}日`).join('、')

/** A stored rule in a few words. */
export function ruleLabel(text: string): string {
  if (!text) return '永不'
  const rule = readRule(text)
  if (!rule) return '自定义'
  return {
    DAILY: '每天',
    WEEKLY: `每周【${rule.byDay.map(weekdayLabel).join('、')}】`,
    MONTHLY: `每月${toDatesText(rule.byMonthDay)}`,
    YEARLY: `每年${rule.byMonth.join()}月${toDatesText(rule.byMonthDay)}`,
  }[rule.freq]
}

/** A custom rule in a sentence. Days that are not ticked are left out. */
export function ruleSentence({ freq, interval, byDay, byMonth, byMonthDay }: RepeatRule): string {
  const intervalText = interval === 1 ? '' : interval
  const toRepeatPart = (name: string, labels: string) => (labels ? `重复${name}【${labels}】` : '')
  const days = {
    DAILY: '',
    WEEKLY: toRepeatPart('周', byDay.map(weekdayLabel).join('、')),
    MONTHLY: toRepeatPart('日', toDatesText(byMonthDay)),
    YEARLY: toRepeatPart('月', byMonth.map((month) => `${month}月`).join('、')) + toRepeatPart('日', toDatesText(byMonthDay)),
  }[freq]
  const unit = freq === 'MONTHLY' && days ? '个月' : repeatUnits[freq]
  return `日程将每${intervalText}${unit}重复一次。${days}`
}
