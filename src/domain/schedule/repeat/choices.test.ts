import { expect, test } from 'vitest'
import { CUSTOM_RULE, findRepeatChoice, repeatChoices, ruleLabel, ruleSentence, toRuleText } from './choices'
import type { RepeatRule } from './series'

const start = '2025-03-05 09:00'
const rule = (overrides: Partial<RepeatRule>): RepeatRule => ({
  freq: 'DAILY',
  interval: 1,
  byDay: [],
  byMonth: [],
  byMonthDay: [],
  ...overrides,
})

test('the repeat choices match the start of the item', () => {
  const choices = repeatChoices(start)
  expect(choices.map(({ label }) => label).join(' ')).toBe(
    '永不 每天 每周一至周五 每周六、周日 每周（周三） 每月（5日） 每年（3月5日） 自定义',
  )
  expect(choices[6]!.rule).toBe('{"freq":"YEARLY","interval":1,"byDay":"","byMonth":"3","byMonthDay":"5"}')
  for (const [at, choice] of choices.slice(0, 7).entries()) expect(findRepeatChoice(choice.rule, start)).toBe(at)
})

test.each([
  ['the same rule in another order', toRuleText(rule({ freq: 'WEEKLY', byDay: ['WE'] })), 4],
  ['another weekday', toRuleText(rule({ freq: 'WEEKLY', byDay: ['TH'] })), CUSTOM_RULE],
  ['a damaged one', 'x', CUSTOM_RULE],
])('a stored rule is shown as the matching choice: %s', (_, text, expected) => expect(findRepeatChoice(text, start)).toBe(expected))

test.each([
  ['', '永不'],
  [toRuleText(rule({ interval: 3 })), '每天'],
  [toRuleText(rule({ freq: 'WEEKLY', interval: 2, byDay: ['MO', 'WE'] })), '每周【周一、周三】'],
  [toRuleText(rule({ freq: 'MONTHLY', byMonthDay: [1, 15] })), '每月1日、15日'],
  [toRuleText(rule({ freq: 'YEARLY', byMonth: [3], byMonthDay: [5, 20] })), '每年3月5日、20日'],
  ['{"freq":"HOURLY"}', '自定义'],
])('the rule %s has the label %s', (text, expected) => expect(ruleLabel(text)).toBe(expected))

test.each<[Partial<RepeatRule>, string]>([
  [{}, '日程将每天重复一次。'],
  [{ interval: 3 }, '日程将每3天重复一次。'],
  [{ freq: 'WEEKLY', byDay: ['MO', 'SU'] }, '日程将每周重复一次。重复周【周一、周日】'],
  [{ freq: 'MONTHLY' }, '日程将每月重复一次。'],
  [{ freq: 'MONTHLY', interval: 2, byMonthDay: [1, 15] }, '日程将每2个月重复一次。重复日【1日、15日】'],
  [{ freq: 'YEARLY', byMonth: [3], byMonthDay: [5] }, '日程将每年重复一次。重复月【3月】重复日【5日】'],
])('the rule %j is explained as %s', (overrides, expected) => expect(ruleSentence(rule(overrides))).toBe(expected))
