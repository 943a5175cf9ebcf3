import { jiangxiFees, lawyerFees } from '@/data/lawyer-fees'
import { commonSingle, toDecimalText, toFeeBands } from './tiered'

/** 黑龙江 names no price above this amount. */
export const isBeyondSchedule = (province: string, amount: string) => province === '黑龙江' && Number(amount) > 50000000

/** The guidance price of a case about this amount; major, difficult and complex cases may cost more. */
export function lawyerFee(province: string, amount: string, isMajor: boolean): string {
  const value = Number(amount)
  const { bounds, figures, major, small } = lawyerFees[province]!
  if (small && (small.upTo === undefined ? value < small.below! : value <= small.upTo)) return isMajor ? small.major : small.usual
  if (province === '江西') return jiangxiFee(value, isMajor)

  const yuanBounds = bounds.map((bound) => bound * 10000)
  const fees = figures.map(({ percents, minimum }) => commonSingle(amount, toFeeBands(yuanBounds, percents), { minimum }))
  if (province === '广东') return guangdongFee(Number(fees[0]!.toFixed(2)), isMajor)

  const [low, high] = fees.map((fee) => {
    if (!isMajor || !major) return fee.toFixed(2)
    if (major === 'fivefold') return (fee * 5).toFixed(2)
    return major === '无' ? major : toDecimalText(Number(fee.toFixed(2)) * major)
  })
  if (province === '上海' && Number(high) <= 3000) return '3000元'
  if (province === '浙江' && Number(low) < 2500) return isMajor ? '0 - 12500元' : '2500元'
  const floor = province === '贵州' && isMajor ? '不低于 ' : ''
  return `${floor}${high ? `${low} - ${high}` : low}元`
}

const guangdongFee = (fee: number, isMajor: boolean) =>
  isMajor ? `${toDecimalText(fee * 1.5)}-${((fee + 7000) * 1.5).toFixed(2)}元` : `${fee.toFixed(2)}-${(fee + 7000).toFixed(2)}元`

function jiangxiFee(amount: number, isMajor: boolean): string {
  const band = jiangxiFees.filter(({ above }) => amount > above).pop()
  if (!band) return '0元'
  const ends = [band.low, band.high].map(([base, percent]) => base + (amount - band.above) * Number(`${percent}e-2`))
  return `${ends.map((end) => toDecimalText(isMajor ? end * 5 : end)).join(' - ')}元`
}

/** What the province says about the price of an hour; a bare range is a government's guidance price. */
export function hourlyGuidance(province: string): string {
  const { hourly } = lawyerFees[province]!
  return /^\d/.test(hourly) ? `政府指导价${hourly}元/小时` : hourly
}

/** An agreed base fee and a share of the amount in each instance. */
export const riskFee = (base: string, shares: { amount: string; percent: string }[]) =>
  `${toDecimalText(shares.reduce((sum, { amount, percent }) => sum + (Number(amount) * Number(percent)) / 100, Number(base)))}元`
