import { expect, it } from 'vitest'
import { lawyerFees } from '@/data/lawyer-fees'
import fees from '@/data/per-case-fees.json'
import { perCaseFees } from './perCase'

/** How many rows the groups of each province have. */
const groups: Record<string, string> = {
  北京: '3 1',
  上海: '3 1',
  广东: '3 1',
  福建: '5 1 1',
  广西: '6 1',
  黑龙江: '5 1 1 1',
  吉林: '4 1 1 1 1 1',
  江苏: '3 1',
  山东: '6 1 1 1',
  山西: '3 1',
  四川: '3 1 1 1 1',
  浙江: '3 1',
  重庆: '3 1',
  湖南: '6 1',
  天津: '4 1',
  辽宁: '4 1',
  湖北: '3 1 1 1 1',
  安徽: '3 1',
  河北: '4 1 1 1',
  河南: '4 1 1',
  江西: '3 1 1',
  青海: '4 1',
  内蒙古: '9 1 1 1',
  新疆: '3 1 1 1',
  海南: '8 1',
  陕西: '4 1',
  甘肃: '7 1',
  宁夏: '6 1 1 1 1',
  西藏: '6 1',
  贵州: '8 1 1',
  云南: '4 1 1',
}
const rows = (province: string, isMajor: boolean) =>
  perCaseFees(province, isMajor)
    .map(({ list }) => list.length)
    .join(' ')

it('has the lists of every province, each price with its source or its publisher', () => {
  expect(Object.keys(groups)).toEqual(Object.keys(lawyerFees))
  for (const [province, usual] of Object.entries(groups)) {
    expect(rows(province, false), province).toBe(usual)
    expect(rows(province, true), province).toBe(province === '湖南' ? '5 1' : usual)
  }
  const lists = fees.provinces.flatMap(({ name, major }) => [perCaseFees(name, false), ...(major ? [perCaseFees(name, true)] : [])])
  const prices = lists.flat().flatMap(({ list }) => list)
  expect(prices).toHaveLength(375)
  for (const { price, source } of prices)
    expect(source ? fees.sources.some(({ key }) => key === source) : price === '以当地公布标准为准', price).toBe(true)
})

it.each([
  ['北京', '侦查阶段', '2000-15000元/件', '10000-75000元/件'],
  ['北京', '一审阶段', '4000-45000元/件', '20000-225000元/件'],
  ['北京', '立案', '3000-15000元/件', '22500-50000元/件'],
  ['福建', '侦查阶段', '每件收费不超过5000元', '每件收费不超过25000元'],
  ['黑龙江', '不涉及财产', '收费标准为3000元/件，可上浮30%', '收费标准为15000元/件，可上浮30%'],
  ['青海', '侦查阶段', '3000元/件;可以下浮，但每件不低于300元', '9000元/件;可以下浮，但每件不低于300元'],
  ['贵州', '侦查阶段,提供法律咨询', '50—500元/件', '不低于50—500元/件'],
])('the fee in %s for %s is %s, for a major case %s', (province, name, usual, major) => {
  const priceOf = (isMajor: boolean) =>
    perCaseFees(province, isMajor)
      .flatMap(({ list }) => list)
      .find((row) => row.name === name)?.price
  expect([priceOf(false), priceOf(true)]).toEqual([usual, major])
})
