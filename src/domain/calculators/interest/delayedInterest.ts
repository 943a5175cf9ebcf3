/** Simple interest at a yearly rate in per cent; every year has 365 days. */
export const delayedInterest = (amount: string, rate: string, days: number): string =>
  `${((Number(amount) * (Number(rate) / 100) * days) / 365).toFixed(2)}元`
