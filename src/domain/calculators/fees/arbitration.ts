import { commonSingle, toDecimalText, toFeeBands } from './tiered'

const bounds = [1000, 50000, 100000, 200000, 500000, 1000000]
const lowerBands = toFeeBands(bounds, [4, 4, 3, 2, 1, 0.5, 0.25])
const upperBands = toFeeBands(bounds, [10, 5, 4, 3, 2, 1, 0.5])

/** The range in which an arbitration's fee lies. */
export const arbitrationFee = (amount: string): string =>
  `${toDecimalText(commonSingle(amount, lowerBands, { minimum: 40 }))} - ${toDecimalText(commonSingle(amount, upperBands, { minimum: 100 }))}元`
