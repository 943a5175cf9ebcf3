/** A receivable with its shares, as the server lists it. */
export interface SharedReceivable {
  receivable_id: number
  title: string
  linktype: number
  linkid: number
  /** Its matter, with the kind before the name. */
  link_type_name: string
  link_receiptDistributions?: Share[]
}
export interface Share {
  receiptDistribution_id: number
  type: string
  uid_text: string
  amount: string
  ratio: string | number
  distribute_date: string
  remark: string
}
export type ShareRow = Share & Omit<SharedReceivable, 'link_receiptDistributions'>

/** A row for each share with the fields of its receivable, which replace fields of the same name. */
export const shareRows = (receivables: SharedReceivable[]): ShareRow[] =>
  receivables.flatMap(({ link_receiptDistributions = [], ...receivable }) =>
    link_receiptDistributions.map((share) => ({ ...share, ...receivable })),
  )

/** Two decimals, as shares and their percentages have them. */
const roundToCents = (number: number) => Number(number.toFixed(2))

/** The share of what can be distributed, in percent. */
export const ratioOf = (amount: number, distributable: number) => (distributable > 0 ? roundToCents((amount / distributable) * 100) : 0)

/** The amounts of a receivable's income: all that can be distributed, and the part that is left for this share. */
export interface RemainingIncome {
  distributable: number
  amount: number
}
/** A share is an amount and a percentage. */
export interface ShareSize {
  amount: number | string
  ratio: number | string
}
const sizeNames = { amount: '金额', ratio: '比例' }

/** Typing one of them gives the other, and no more can be typed than is left. `text` says what was wrong. */
export function completeShareSize(
  side: keyof ShareSize,
  input: string,
  remaining: RemainingIncome,
): Partial<ShareSize> & { text?: string } {
  if (!remaining.distributable) return { [side]: '', text: '请先选择关联收款' }
  const limit = side === 'amount' ? remaining.amount : ratioOf(remaining.amount, remaining.distributable)
  const figure = input.replaceAll(',', '')
  const exceedsLimit = Number(figure) > limit
  const number = exceedsLimit ? limit : Number.parseFloat(figure)
  const otherField =
    side === 'amount'
      ? { ratio: ratioOf(number, remaining.distributable) }
      : // A percentage that was rounded up would give more than is left.
        { amount: Math.min(roundToCents((number / 100) * remaining.distributable), remaining.amount) }
  return {
    [side]: exceedsLimit ? limit : input,
    ...(exceedsLimit && { text: `分配${sizeNames[side]}不能大于待分配${sizeNames[side]}` }),
    // The other field stays as it is if the text is no number or nothing is left.
    ...(!Number.isNaN(number) && (number || !exceedsLimit) && otherField),
  }
}
