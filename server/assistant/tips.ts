import type { Call } from '../call.ts'
import { latestMatters } from '../matters/access/scope.ts'
import { itemsInSpace } from '../schedule/access.ts'
import { occurrencesBetween, today } from '../schedule/occurrences.ts'
import { findNamedCases } from './cases.ts'
import { hasModel } from './model.ts'
import { whenIn } from './when.ts'

const MAX_TRIED_CASES = 5
const periods = ['今天', '明天', '本周', '下周']

/** Questions to begin with, each of which gets a real answer: from the user's own records, or from the language model. */
export function tips(call: Call): string[] {
  const isOnlyOne = ({ name }: { name: string }) => findNamedCases(name, { call, note: () => undefined }).total === 1
  const name = latestMatters(1, call, MAX_TRIED_CASES).find(isOnlyOne)?.name
  const userItems = itemsInSpace(call, false)
  const busyPeriod = periods.find((time) => occurrencesBetween(...whenIn(time, today()).days!, userItems).length) ?? '本周'
  return [
    `提醒我明天上午10点${name ? `跟进${name}` : '整理案卷'}`,
    ...(name ? [`${name}进展怎么样`] : []),
    `${busyPeriod}有什么日程`,
    ...(hasModel() ? ['被告下落不明，起诉状怎么送达'] : []),
  ]
}
