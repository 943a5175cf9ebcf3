/** The part of an amount from min to max is charged at this rate; the last band is open. */
export interface FeeBand {
  min: number
  max: number | 'last'
  rate: number
}

/** The bands between 0, these bounds and no bound, with one rate in per cent more than there are bounds. */
export function toFeeBands(bounds: number[], percents: number[]): FeeBand[] {
  return percents.map((percent, at) => ({
    min: at ? bounds[at - 1]! : 0,
    max: bounds[at] ?? 'last',
    rate: Number(`${percent}e-2`), // read, not divided: 0.35 / 100 is not 0.0035
  }))
}

/** How far an amount reaches into a band, and what that part costs. */
export interface BandPart extends FeeBand {
  to: number
  fee: number
}

/** The bands that an amount reaches. An amount equal to a band's `max` does not reach the next band. */
export function bandParts(amount: number, bands: FeeBand[]): BandPart[] {
  const last = bands.findIndex(({ max }) => max === 'last' || !(amount > max))
  return bands.slice(0, last + 1).map((band, at) => {
    const to = at === last ? amount : (band.max as number)
    return { ...band, to, fee: (to - band.min) * band.rate }
  })
}

interface FeeOptions {
  /** The least that an amount within the first band pays; above that band it plays no part. */
  minimum?: number
  /** An amount equal to the first band's upper bound still counts as within that band. */
  includesFirstBound?: boolean
}

/** The fee of an amount whose bands are each charged at their own rate, not rounded. */
export function commonSingle(
  amount: string | number,
  bands: FeeBand[],
  { minimum = 0, includesFirstBound = false }: FeeOptions = {},
): number {
  const value = Number(amount)
  const { max, rate } = bands[0]!
  if (max === 'last' || value < max || (includesFirstBound && value === max)) return Math.max(value * rate, minimum)
  return bandParts(value, bands).reduce((sum, { fee }) => sum + fee, 0)
}

/** A number in its shortest decimal form, without an exponent. */
export function toDecimalText(value: number): string {
  const [digits = '', zeros] = String(value).split('e-')
  return zeros ? `0.${'0'.repeat(Number(zeros) - 1)}${digits.replace('.', '')}` : digits
}
