export interface Loan {
  /** In yuan. */
  principal: number
  /** Yearly, as a fraction. */
  rate: number
}

/** `amount` is in 10,000 yuan, `rate` in per cent a year. `discount` is the part of the rate that is charged, in per cent. */
export const toLoan = (amount: string, rate: string, discount = '100'): Loan => ({
  principal: Number(amount) * 10000,
  rate: (Number(rate) * (Number(discount) / 100)) / 100,
})

/** Each month the same share of the principal, and the interest on what is left of it. */
function equalPrincipal({ principal, rate }: Loan, months: number) {
  const share = principal / months
  let remainingPrincipal = principal
  let interest = 0
  for (let month = 0; month < months; month++) {
    interest += (remainingPrincipal * rate) / 12
    remainingPrincipal -= share
  }
  return { interest, total: principal + interest }
}

/** Each month the same payment. */
function equalInstalment({ principal, rate }: Loan, months: number) {
  if (!rate) return { monthly: principal / months, interest: 0, total: principal }
  let growth = 1
  for (let month = 0; month < months; month++) growth *= 1 + rate / 12
  const monthly = (((principal * rate) / 12) * growth) / (growth - 1)
  const total = monthly * months
  return { monthly, interest: total - principal, total }
}

/** Each part is rounded before the parts are added. */
const sumRounded = (parts: number[]) => parts.reduce((sum, part) => sum + Number(part.toFixed(2)), 0).toFixed(2)

/** The total cost of all loans under either repayment schedule. */
export function mortgageCosts(loans: Loan[], month: string) {
  const equalPrincipalCosts = loans.map((loan) => equalPrincipal(loan, Number(month)))
  const equalInstalmentCosts = loans.map((loan) => equalInstalment(loan, Number(month)))
  return {
    equalPrincipal: {
      interest: sumRounded(equalPrincipalCosts.map(({ interest }) => interest)),
      total: sumRounded(equalPrincipalCosts.map(({ total }) => total)),
    },
    equalInstalment: {
      monthly: sumRounded(equalInstalmentCosts.map(({ monthly }) => monthly)),
      interest: sumRounded(equalInstalmentCosts.map(({ interest }) => interest)),
      total: sumRounded(equalInstalmentCosts.map(({ total }) => total)),
    },
  }
}
