import { amountOf, amountsIn } from './amounts.ts'

const MAX_CLAIMS_LENGTH = 2000
/** Defences, appeals, contracts and letters speak of claims too, but the amounts behind them are others. */
const claimTitle = /^[^:：]{0,60}(?<!上|再审)(?:诉状|申请书|判决书)/
const interestBase = /以[^，。；;\n]*为(?:基数|本金)/g
/** "每月支付2000元", "按月租金3000元", "5000元/月": how long they are paid is open. */
const regularPayment = /(?:每[日天月季年]|按月|月租金|月工资)[^，。；;\n元]*元|元 ?[/／]/

/** The one amount that a pleading claims, or the total of several. Without a total it is for the lawyer to say which of them count. */
export function claimedAmount(text: string): number | undefined {
  const start = text.search(/判令|(?:诉讼|仲裁|反诉)请求|请求事项/)
  if (start < 0 || !claimTitle.test(text)) return undefined
  const claims = text.slice(start, start + MAX_CLAIMS_LENGTH).split(/事实|理由|此致|辩称|本院/, 1)[0]!
  if (regularPayment.test(claims)) return undefined
  // Two claims may have the same amount, but within a clause it is one, in digits and in words.
  const clauses = claims.replace(interestBase, '').split(/[，；;\n]/)
  const amounts = clauses.flatMap(amountsIn).map((written) => amountOf(written) ?? 0)
  const total = Math.max(...amounts)
  const others = amounts.reduce((sum, amount) => sum + amount, -total)
  const isTotal = /[合共总]计|其中/.test(claims) && Math.abs(others - total) < 0.01
  return amounts.length === 1 || isTotal ? total : undefined
}
