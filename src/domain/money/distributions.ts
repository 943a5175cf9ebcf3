/** A receivable with its shares, as the server lists it. */
export interface SharedReceivable {
  receivable_id: number
  title: string
  linktype: number
  linkid: number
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

/** One row for each share, with what its receivable tells; where both tell the same, the receivable counts. */
export const shareRows = (receivables: SharedReceivable[]): ShareRow[] =>
  receivables.flatMap(({ link_receiptDistributions = [], ...receivable }) =>
    link_receiptDistributions.map((share) => ({ ...share, ...receivable })),
  )

/** Two decimals, as shares and their percentages have them. */
const rounded = (number: number) => Number(number.toFixed(2))

/** The share of what can be distributed, in percent. */
export const ratioOf = (amount: number, distributable: number) => (distributable > 0 ? rounded((amount / distributable) * 100) : 0)
