import { type BandPart, bandParts, commonSingle, toDecimalText, toFeeBands } from './tiered'

/** How the part of a fee that falls under one rule was computed. */
export interface FeeStep {
  formula: string
  value: string
  tip?: string
}

export interface CourtFee {
  total: string
  halvedTotal?: string
  /** A step for each rule that the amount reaches. If the first or all are missing, the page keeps the former ones. */
  steps?: (FeeStep | undefined)[]
}

const toYuanRange = (amounts: number[]) => amounts.map((amount) => `${amount.toFixed(2)}元`).join('-')

function toFeeSteps(parts: BandPart[], amountText: string, formatFee: (fee: number) => string): FeeStep[] {
  return parts.map(({ min, to, rate, fee }, at) => ({
    formula: `(${at === parts.length - 1 ? amountText : to}-${min})*${rate}`,
    value: formatFee(fee),
  }))
}

const propertyBands = toFeeBands(
  [10000, 100000, 200000, 500000, 1000000, 2000000, 5000000, 10000000, 20000000],
  [0.5, 2.5, 2, 1.5, 1, 0.9, 0.8, 0.7, 0.6, 0.5],
)

/** The fee of a property case, rounded to whole fen. Other fees are built on it. */
function propertyFee(amount: string) {
  const fee = commonSingle(amount, propertyBands, { minimum: 50, includesFirstBound: true })
  const value = Number(amount)
  const steps = value > 10000 ? toFeeSteps(bandParts(value, propertyBands), amount, (fee) => fee.toFixed(2)) : []
  return { fee: Number(fee.toFixed(2)), steps }
}

/** For fees whose first band has a fixed price: computes the bands above it. The first band is no step. */
function feesAboveFirstBand(bounds: number[], percents: number[]) {
  const bands = toFeeBands(bounds, [0, ...percents])
  return (amount: string) => {
    const parts = bandParts(Number(amount), bands)
    const steps = toFeeSteps(parts, amount, toDecimalText)
    return { parts: parts.map(({ fee }) => fee), steps: [undefined, ...steps.slice(1)] }
  }
}
const sumFees = (parts: number[], start = 0) => parts.reduce((total, part) => total + part, start)

const divorceFees = feesAboveFirstBand([200000], [0.5])
const damagesFees = feesAboveFirstBand([50000, 100000], [1, 0.5])
const enforcementFees = feesAboveFirstBand([10000, 500000, 5000000, 10000000], [1.5, 1, 0.5, 0.1])
const preservationFees = feesAboveFirstBand([1000, 100000], [1, 0.5])

const fixedAcceptanceFees: Record<string, number[]> = {
  '1-1': [50, 300],
  '2-1': [100, 500],
  '3-1': [500, 1000],
  '4': [50, 100],
  '6': [10],
  '7': [100],
  '8': [50],
  '9': [50, 100],
}

/** The fee of a lawsuit ("诉讼受理费") of this kind. */
export function acceptanceFee(kind: string, amount: string): CourtFee {
  const { amounts, steps } = acceptanceAmounts(kind, amount)
  return { total: toYuanRange(amounts), halvedTotal: toYuanRange(amounts.map((it) => it / 2)), steps }
}

function acceptanceAmounts(kind: string, amount: string): { amounts: number[]; steps?: CourtFee['steps'] } {
  if (kind === '1' || kind === '2') {
    const { parts, steps } = (kind === '1' ? divorceFees : damagesFees)(amount)
    const [low, high] = kind === '1' ? [50, 300] : [100, 500]
    return { amounts: [sumFees(parts) + low!, sumFees(parts) + high!], steps }
  }
  if (kind === '3' && Number(amount) <= 10000) return { amounts: [500, 1000], steps: [] }
  if (kind === '3' || kind === '5') {
    const { fee, steps } = propertyFee(amount)
    return { amounts: [fee], steps }
  }
  return { amounts: fixedAcceptanceFees[kind]! }
}

const fixedApplicationFees: Record<string, number[]> = {
  '1-1': [50, 500],
  '2-1': [30],
  '4': [100],
  '5': [400],
  '7': [1000, 10000],
  '8': [1000, 5000],
  '9': [1000, 5000],
  '10': [1000],
  '11': [1000],
}

/** The fee of an application to the court ("诉讼申请费") of this kind. Totals that were computed have no unit. */
export function applicationFee(kind: string, amount: string): CourtFee {
  const value = Number(amount)
  switch (kind) {
    case '1': {
      if (value <= 0) return { total: toYuanRange([50, 500]) }
      const { parts, steps } = enforcementFees(amount)
      return { total: value > 10000 ? sumFees(parts, 50).toFixed(2) : toYuanRange([50]), steps }
    }
    case '2': {
      if (value <= 1000) return { total: toYuanRange([30]), steps: [] }
      const { parts, steps } = preservationFees(amount)
      const total = Math.min(sumFees(parts, 30), 5000)
      if (total === 5000) steps[2]!.tip = '当事人申请保全措施交纳的费用最多不超过5000元。'
      return { total: total.toFixed(2), steps }
    }
    case '3':
    case '6': {
      const { fee, steps } = propertyFee(String(Math.trunc(value)))
      return { total: kind === '3' ? toYuanRange([fee / 3]) : Math.min(fee / 2, 300000).toFixed(2), steps }
    }
    default:
      return { total: toYuanRange(fixedApplicationFees[kind]!) }
  }
}
