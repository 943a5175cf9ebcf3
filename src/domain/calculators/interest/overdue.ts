import { lprList, type RateRow, rateList } from '@/data/lending-rates'
import { addDays, daysBetween } from '../../time/days'

/** The values of the form. Rows and terms of the rate tables count from 1. */
export type OverdueDebt = {
  amount: string
  startTime: string
  endTime: string
  /** The days of a year, 360 or 365. */
  yearDays: string
  /** "own" for a rate of one's own; "benchmark"; "lpr"; "both" for the benchmark until the LPR came, then the LPR. */
  rateType: string
  /** The user's own rate, in per cent a year. */
  rate: string
  /** "segments" for the rates of each day, "row" for those of one row all the time. */
  method: string
  row: string
  term: string
  lprMethod: string
  lprRow: string
  lprTerm: string
}

/** Days that follow one another at one rate. */
export interface InterestPeriod {
  start: string
  end: string
  days: number
  rate: string
  formula: string
  money: string
}

/** Both days count. */
export const daysCharged = (start: string, end: string): number => daysBetween(start, end) + 1

/** Whether a benchmark row has rates for three terms. Older rows have five, which the form also offers without a row. */
export const hasThreeTerms = (row: string): boolean => rateList[Number(row) - 1]?.rates.length === 3

export function interestAtOwnRate({ amount, startTime, endTime, rate, yearDays }: OverdueDebt) {
  const days = daysCharged(startTime, endTime)
  const fraction = (Number(rate) / 100).toFixed(6)
  return { days, rate: fraction, money: (Number(amount) * (Number(fraction) / Number(yearDays)) * days).toFixed(2) }
}

const lastBenchmarkDay = '2019-08-19'
const firstLprDay = '2019-08-20'

/** The result of one rate table. `refusal` asks for a choice that is missing. */
export interface InterestResult {
  periods: InterestPeriod[]
  refusal?: string
  /** A hint about the rates for the user. */
  note?: string
}
const toRefusal = (refusal: string): InterestResult => ({ periods: [], refusal })
const emptyResult: InterestResult = { periods: [] }

export function interestOverPeriods(debt: OverdueDebt): { benchmark: InterestResult; lpr: InterestResult } {
  const { rateType, startTime, endTime } = debt
  if (rateType === 'benchmark') return { benchmark: benchmarkInterest(debt, startTime, endTime), lpr: emptyResult }
  if (rateType === 'lpr') {
    const tooEarly = startTime < firstLprDay
    return {
      benchmark: emptyResult,
      lpr: tooEarly ? toRefusal('LPR首次发布时间2019-08-20， 开始时间不可小于首次发布时间') : lprInterest(debt, startTime, endTime),
    }
  }
  const benchmark = startTime > lastBenchmarkDay ? emptyResult : benchmarkUntilLpr(debt)
  const lpr = endTime < firstLprDay ? emptyResult : lprInterest(debt, startTime > firstLprDay ? startTime : firstLprDay, endTime)
  // Without the LPR part, the benchmark's periods would look like the whole result.
  return { benchmark: lpr.refusal ? { ...benchmark, periods: [] } : benchmark, lpr }
}

function benchmarkUntilLpr(debt: OverdueDebt): InterestResult {
  const { startTime, endTime, method } = debt
  if (endTime > lastBenchmarkDay) return benchmarkInterest(debt, startTime, lastBenchmarkDay)
  const { periods, refusal } = benchmarkInterest(debt, startTime, endTime)
  // The end of a period within the table's last row is written 2019/8/5.
  const hasSlashedEnd = method === 'segments' && startTime >= rateList[rateList.length - 1]!.start
  return { refusal, periods: hasSlashedEnd ? periods.map((period) => ({ ...period, end: endTime.replace(/-0?/g, '/') })) : periods }
}

function benchmarkInterest(debt: OverdueDebt, start: string, end: string): InterestResult {
  const { method, row, term } = debt
  if (!term) return toRefusal('请选择贷款基准利率')
  if (!method) return toRefusal('请选择贷款的计算方式')
  if (method === 'row' && !row) return toRefusal('请选择基准利率公布日期')
  if (method === 'row') return { periods: [toInterestPeriod(debt, start, end, rateList[Number(row) - 1]!.rates[Number(term) - 1]!)] }
  // Rows since 2014-11-22 have three rates: terms 1 and 2 share one, and so do 3 and 4.
  const rateOf = ({ rates }: RateRow) => rates[rates.length === 3 ? Math.ceil(Number(term) / 2) - 1 : Number(term) - 1]!
  return { periods: splitByRates(debt, start, end, rateList, rateOf) }
}

function lprInterest(debt: OverdueDebt, start: string, end: string): InterestResult {
  const { lprMethod, lprRow, lprTerm } = debt
  if (!lprMethod) return toRefusal('请选择LPR的计算方式')
  if (lprMethod === 'row' && !lprRow) return toRefusal('请选择LPR公布日期')
  if (!lprTerm) return toRefusal('请选择LPR档次')
  const rateOf = ({ rates }: RateRow) => rates[Number(lprTerm) - 1]!
  if (lprMethod === 'row') return { periods: [toInterestPeriod(debt, start, end, rateOf(lprList[Number(lprRow) - 1]!))] }
  return { periods: splitByRates(debt, start, end, lprList, rateOf), note: missingRatesNote(end) }
}

/** The LPR of later months is not in the table yet. */
function missingRatesNote(end: string): string | undefined {
  const [year, month] = lprList.at(-1)!.start.split('-')
  return end.slice(0, 7) > `${year}-${month}` ? `${year}年${Number(month)}月之后暂按最近公布的利率计算` : undefined
}

/** One period for each row that the days touch. The first row holds for all days before it too. */
function splitByRates(debt: OverdueDebt, start: string, end: string, rows: RateRow[], rateOf: (row: RateRow) => number): InterestPeriod[] {
  return rows.flatMap((row, at) => {
    const nextRow = rows[at + 1]
    const from = at && row.start > start ? row.start : start
    const to = nextRow && nextRow.start <= end ? addDays(nextRow.start, -1) : end
    return from <= to ? [toInterestPeriod(debt, from, to, rateOf(row))] : []
  })
}

function toInterestPeriod({ amount, yearDays }: OverdueDebt, start: string, end: string, rate: number): InterestPeriod {
  const days = daysCharged(start, end)
  const percent = `${(rate * 100).toFixed(2)}%`
  return {
    start,
    end,
    days,
    rate: percent,
    formula: `${amount}*(${percent}÷${yearDays})*${days}`,
    money: (Number(amount) * (rate / Number(yearDays)) * days).toFixed(2),
  }
}

export const sumPeriods = (periods: InterestPeriod[]): { days: number; money: string } => ({
  days: periods.reduce((sum, { days }) => sum + days, 0),
  money: periods.reduce((sum, { money }) => sum + Number(money), 0).toFixed(2),
})
