import { commonSingle, toFeeBands } from './tiered'

const bands = toFeeBands([2000000, 10000000, 50000000, 100000000], [5, 3, 2, 1, 0.5])

export const auctionCommission = (amount: string): string => `${commonSingle(amount, bands).toFixed(2)}元`
