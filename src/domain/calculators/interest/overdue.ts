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
export interface Piece {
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
export interface Charge {
  pieces: Piece[]
  refusal?: string
  /** A hint about the rates for the user. */
  note?: string
}
const refused = (refusal: string): Charge => ({ pieces: [], refusal })
const none: Charge = { pieces: [] }

export function interestOverPeriods(debt: OverdueDebt): { benchmark: Charge; lpr: Charge } {
  const { rateType, startTime, endTime } = debt
  if (rateType === 'benchmark') return { benchmark: atBenchmark(debt, startTime, endTime), lpr: none }
  if (rateType === 'lpr') {
    const tooEarly = startTime < firstLprDay
    return {
      benchmark: none,
      lpr: tooEarly ? refused('LPR首次发布时间2019-08-20， 开始时间不可小于首次发布时间') : atLpr(debt, startTime, endTime),
    }
  }
  const benchmark = startTime > lastBenchmarkDay ? none : untilLpr(debt)
  const lpr = endTime < firstLprDay ? none : atLpr(debt, startTime > firstLprDay ? startTime : firstLprDay, endTime)
  // Without the LPR part, the benchmark's pieces would look like the whole result.
  return { benchmark: lpr.refusal ? { ...benchmark, pieces: [] } : benchmark, lpr }
}

function untilLpr(debt: OverdueDebt): Charge {
  const { startTime, endTime, method } = debt
  if (endTime > lastBenchmarkDay) return atBenchmark(debt, startTime, lastBenchmarkDay)
  const { pieces, refusal } = atBenchmark(debt, startTime, endTime)
  // The end of a period within the table's last row is written 2019/8/5.
  const slashed = method === 'segments' && startTime >= rateList[rateList.length - 1]!.start
  return { refusal, pieces: slashed ? pieces.map((piece) => ({ ...piece, end: endTime.replace(/-0?/g, '/') })) : pieces }
}

function atBenchmark(debt: OverdueDebt, start: string, end: string): Charge {
  const { method, row, term } = debt
  if (!term) return refused('请选择贷款基准利率')
  if (!method) return refused('请选择贷款的计算方式')
  if (method === 'row' && !row) return refused('请选择基准利率公布日期')
  if (method === 'row') return { pieces: [piece(debt, start, end, rateList[Number(row) - 1]!.rates[Number(term) - 1]!)] }
  // Rows since 2014-11-22 have three rates: terms 1 and 2 share one, and so do 3 and 4.
  const rateOf = ({ rates }: RateRow) => rates[rates.length === 3 ? Math.ceil(Number(term) / 2) - 1 : Number(term) - 1]!
  return { pieces: segments(debt, start, end, rateList, rateOf) }
}

function atLpr(debt: OverdueDebt, start: string, end: string): Charge {
  const { lprMethod, lprRow, lprTerm } = debt
  if (!lprMethod) return refused('请选择LPR的计算方式')
  if (lprMethod === 'row' && !lprRow) return refused('请选择LPR公布日期')
  if (!lprTerm) return refused('请选择LPR档次')
  const rateOf = ({ rates }: RateRow) => rates[Number(lprTerm) - 1]!
  if (lprMethod === 'row') return { pieces: [piece(debt, start, end, rateOf(lprList[Number(lprRow) - 1]!))] }
  return { pieces: segments(debt, start, end, lprList, rateOf), note: beyondTable(end) }
}

/** The LPR of later months is not in the table yet. */
function beyondTable(end: string): string | undefined {
  const [year, month] = lprList.at(-1)!.start.split('-')
  return end.slice(0, 7) > `${year}-${month}` ? `${year}年${Number(month)}月之后暂按最近公布的利率计算` : undefined
}

/** One piece for each row that the days touch. The first row holds for all days before it too. */
function segments(debt: OverdueDebt, start: string, end: string, rows: RateRow[], rateOf: (row: RateRow) => number): Piece[] {
  return rows.flatMap((row, at) => {
    const next = rows[at + 1]
    const from = at && row.start > start ? row.start : start
    const to = next && next.start <= end ? addDays(next.start, -1) : end
    return from <= to ? [piece(debt, from, to, rateOf(row))] : []
  })
}

function piece({ amount, yearDays }: OverdueDebt, start: string, end: string, rate: number): Piece {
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

export const sumOf = (pieces: Piece[]): { days: number; money: string } => ({
  days: pieces.reduce((sum, { days }) => sum + days, 0),
  money: pieces.reduce((sum, { money }) => sum + Number(money), 0).toFixed(2),
})
