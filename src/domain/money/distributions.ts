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
const rounded = (number: number) => Number(number.toFixed(2))

/** The share of what can be distributed, in percent. */
export const ratioOf = (amount: number, distributable: number) => (distributable > 0 ? rounded((amount / distributable) * 100) : 0)

/** The amounts of a receivable's income: all that can be distributed, and the part that is left for this share. */
export interface Left {
  distributable: number
  amount: number
}
/** A share is an amount and a percentage. */
export interface ShareSize {
  amount: number | string
  ratio: number | string
}
const sizes = { amount: '金额', ratio: '比例' }

/** Typing one of them gives the other, and no more can be typed than is left. `text` says what was wrong. */
export function typedSize(side: keyof ShareSize, typed: string, left: Left): Partial<ShareSize> & { text?: string } {
  if (!left.distributable) return { [side]: '', text: '请先选择关联收款' }
  const most = side === 'amount' ? left.amount : ratioOf(left.amount, left.distributable)
  const figure = typed.replaceAll(',', '')
  const tooMuch = Number(figure) > most
  const number = tooMuch ? most : Number.parseFloat(figure)
  const other =
    side === 'amount'
      ? { ratio: ratioOf(number, left.distributable) }
      : // A percentage that was rounded up would give more than is left.
        { amount: Math.min(rounded((number / 100) * left.distributable), left.amount) }
  return {
    [side]: tooMuch ? most : typed,
    ...(tooMuch && { text: `分配${sizes[side]}不能大于待分配${sizes[side]}` }),
    // The other field stays as it is if the text is no number or nothing is left.
    ...(!Number.isNaN(number) && (number || !tooMuch) && other),
  }
}
