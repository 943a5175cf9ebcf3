import { describe, expect, it } from 'vitest'
import { lawyerFees } from '@/data/lawyer-fees'
import { hourlyGuidance, isBeyondSchedule, lawyerFee, riskFee } from './lawyer'

describe('lawyerFee', () => {
  it.each([
    ['北京', '0', '3000.00元', '15000.00元'],
    ['北京', '20000', '3000.00元', '15000.00元'],
    ['北京', '500000', '34000.00元', '170000.00元'],
    ['上海', '25000', '3000元', '15000.00 - 15000.00元'],
    ['上海', '30000', '3000.00 - 3600.00元', '15000.00 - 18000.00元'],
    ['广东', '50000', '1000 - 8000元', '1500 - 12000元'],
    ['广东', '200000', '10000.00-17000.00元', '15000-25500.00元'],
    ['福建', '100000', '800 - 6000元', '4000 - 30000元'],
    ['福建', '200000', '10000.00元', '50000元'],
    ['黑龙江', '50000000', '191400.00元', '287100元'],
    ['山西', '0', '0.00元', '0.00元'],
    ['四川', '62499', '5000元', '0 - 25000元'],
    ['四川', '62500', '5000.00 - 6250.00元', '25000.00 - 31250.00元'],
    ['浙江', '8000', '2500元', '0 - 12500元'],
    ['浙江', '30000', '2500元', '9000.00 - 12000.00元'],
    ['重庆', '60000000', '708000.00 - 1265000.00元', '3540000.00 - 6325000.00元'],
    ['湖南', '99999', '3000 - 10000元', '9000 - 30000元'],
    ['湖南', '100000', '3000.00 - 10000.00元', '9000 - 30000元'],
    ['湖南', '200000', '9000.00 - 18000.00元', '27000 - 54000元'],
    ['辽宁', '50000', '5000元', '0 - 25000元'],
    ['江西', '50000', '0元', '0元'],
    ['江西', '80000', '750 - 2500元', '3750 - 12500元'],
    ['江西', '1000000', '11550 - 38500元', '57750 - 192500元'],
    ['江西', '2000000', '21550 - 68500元', '107750 - 342500元'],
    ['内蒙古', '10000', '1000元', '1000元'],
    ['海南', '500000', '26000.00元', '无元'],
    ['贵州', '100000', '5000.00 - 6500.00元', '不低于 5000.00 - 6500.00元'],
    ['云南', '30000', '1.00 - 5000.00元', '5.00 - 25000.00元'],
  ])('in %s on %s yuan is %s, for a major case %s', (province, amount, usual, major) => {
    expect(lawyerFee(province, amount, false)).toBe(usual)
    expect(lawyerFee(province, amount, true)).toBe(major)
  })

  it('has a rate for each band of every province', () => {
    expect(Object.keys(lawyerFees)).toHaveLength(31)
    for (const { bounds, figures } of Object.values(lawyerFees))
      for (const { percents } of figures) expect(percents).toHaveLength(bounds.length + 1)
  })

  it.each([
    ['黑龙江', '50000000', false],
    ['黑龙江', '50000001', true],
    ['北京', '50000001', false],
  ])('tells whether %s has no price for %s', (province, amount, expected) => expect(isBeyondSchedule(province, amount)).toBe(expected))
})

it.each([
  ['北京', '政府指导价100-3000元/小时'],
  ['河南', ''],
  ['海南', '政府指导价200-2000元/小时上下浮动幅度：20%'],
  ['云南', '不超过2000元/小时'],
])('the guidance price for an hour in %s is "%s"', (province, text) => expect(hourlyGuidance(province)).toBe(text))

it('adds the shares of both instances to the base fee', () => {
  const shares = [
    { amount: '100000', percent: '5' },
    { amount: '100000', percent: '3' },
  ]
  expect(riskFee('1000', shares)).toBe('9000元')
})
