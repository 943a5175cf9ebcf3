import type { Call } from '../call.ts'
import { matterChoices } from '../matters/access/scope.ts'
import { itemsHere } from '../schedule/access.ts'
import { occurrencesBetween, today } from '../schedule/occurrences.ts'
import { casesNamed } from './cases.ts'
import { whenIn } from './when.ts'

const TRIED = 5
const times = ['今天', '明天', '本周', '下周']

/** Questions to begin with, each of which gets a real answer from the user's own records. */
export function tips(call: Call): string[] {
  const isOnlyOne = ({ name }: { name: string }) => casesNamed(name, { call, note: () => undefined }).total === 1
  const name = matterChoices(1, call).slice(0, TRIED).find(isOnlyOne)?.name
  const own = itemsHere(call, false)
  const busy = times.find((time) => occurrencesBetween(...whenIn(time, today()).days!, own).length) ?? '本周'
  return [`提醒我明天上午10点${name ? `跟进${name}` : '整理案卷'}`, ...(name ? [`${name}进展怎么样`] : []), `${busy}有什么日程`]
}
