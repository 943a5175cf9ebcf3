interface Home {
  /** Its price at the wedding and at the divorce. */
  startPrice: string
  endPrice: string
  /** Repaid together. */
  interest: string
  /** Deed tax and the like. */
  other: string
  /** The part of the loan repaid together. */
  common: string
}

export const costOfHome = ({ startPrice, interest, other }: Home): number => Number(startPrice) + Number(interest) + Number(other)

/** How the home's price stands to its cost, and what the part repaid together has become. */
export function homeDivision(home: Home) {
  const ratio = Number(home.endPrice) / costOfHome(home)
  return {
    improveRate: `${Math.round(Number(ratio.toFixed(2)) * 100)}%`,
    improveMoney: (Number(home.common) * ratio).toFixed(2),
  }
}
