interface Level {
  /** The compensation, in monthly wages. */
  months: number
  allowance: number
  lumpSum?: number
}

/** The compensation for each level of disability, and for death. */
export const injuryLevels: Record<string, Level> = {
  一级伤残: { months: 27, allowance: 0.9 },
  二级伤残: { months: 25, allowance: 0.85 },
  三级伤残: { months: 23, allowance: 0.8 },
  四级伤残: { months: 21, allowance: 0.75 },
  五级伤残: { months: 18, allowance: 0.7 },
  六级伤残: { months: 16, allowance: 0.6 },
  七级伤残: { months: 13, allowance: 0 },
  八级伤残: { months: 11, allowance: 0 },
  九级伤残: { months: 9, allowance: 0 },
  十级伤残: { months: 7, allowance: 0 },
  死亡: { months: 6, allowance: 0, lumpSum: 672320 },
}

interface Injury {
  level: string
  /** A month's average wage. */
  pay: string
  medicalFee: string
  supportFee: string
  /** Days off work on full pay. */
  day: string
}

/** The total leaves out the monthly allowance. */
export function injuryCompensation({ level, pay, medicalFee, supportFee, day }: Injury) {
  const { months, allowance, lumpSum = 0 } = injuryLevels[level]!
  const wage = Number(pay)
  const compensation = (lumpSum + months * wage + (wage / 30) * Number(day)).toFixed(2)
  return {
    compensation,
    allowance: (allowance * wage).toFixed(2),
    total: (Number(compensation) + Number(medicalFee) + Number(supportFee)).toFixed(2),
  }
}
