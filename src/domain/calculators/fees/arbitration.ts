import { commonSingle, plain, schedule } from './tiered'

const bounds = [1000, 50000, 100000, 200000, 500000, 1000000]
const lower = schedule(bounds, [4, 4, 3, 2, 1, 0.5, 0.25])
const upper = schedule(bounds, [10, 5, 4, 3, 2, 1, 0.5])

/** The range in which an arbitration's fee lies. */
export const arbitrationFee = (amount: string): string =>
  `${plain(commonSingle(amount, lower, { minimum: 40 }))} - ${plain(commonSingle(amount, upper, { minimum: 100 }))}元`
