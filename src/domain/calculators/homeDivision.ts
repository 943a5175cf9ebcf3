interface Home {
  /** Its price at the wedding and at the divorce. */
  startPrice: string
  endPrice: string
  /** The interest that both have paid. */
  interest: string
  /** Deed tax and the like. */
  other: string
  /** The part of the loan that both have repaid. */
  common: string
}

export const costOfHome = ({ startPrice, interest, other }: Home): number => Number(startPrice) + Number(interest) + Number(other)

/** `improveRate` is the home's price divided by its cost, `improveMoney` the jointly repaid part times that rate. */
export function homeDivision(home: Home) {
  const ratio = Number(home.endPrice) / costOfHome(home)
  return {
    improveRate: `${Math.round(Number(ratio.toFixed(2)) * 100)}%`,
    improveMoney: (Number(home.common) * ratio).toFixed(2),
  }
}
