import catalogue from '@/data/notary-catalogue.json'
import { findPriceItem, type PriceList } from './priceList'
import { commonSingle, toDecimalText, toFeeBands } from './tiered'

/** A notarial matter has a fixed fee text, or names the schedule by which its amount is charged. */
interface NotaryItem {
  val?: string
  callback?: string
}
export const notaryRegions: PriceList<NotaryItem>[] = catalogue.regions

/** A number is a fee in yuan with two decimals, a text is shown as it is. */
type FeeRule = (amount: number) => number | string

/** Each band at its own rate: bounds in 10,000 yuan, rates in per cent. */
function tieredFee(bounds: number[], percents: number[], minimum = 0) {
  const bands = toFeeBands(
    bounds.map((bound) => bound * 10_000),
    percents,
  )
  return (amount: number) => commonSingle(amount, bands, { minimum })
}
const flatFee =
  (rate: number, minimum = 0) =>
  (amount: number) =>
    Math.max(amount * rate, minimum)

function atLeast400(fee: number) {
  const rounded = fee.toFixed(2)
  return Number(rounded) > 400 ? rounded : '400'
}

const contractBounds = [2, 5, 10, 50, 100, 200, 300, 400]
const contractRates = [1, 0.8, 0.6, 0.5, 0.4, 0.3, 0.2, 0.1, 0.05]
const transferInLiaoning = tieredFee([50, 500, 5000, 10000], [0.25, 0.2, 0.1, 0.05, 0.01], 200)
const contractInLiaoning = tieredFee(contractBounds, [0.8, 0.64, 0.48, 0.4, 0.32, 0.24, 0.16, 0.08, 0.04], 200)
const inheritanceInChongqing = tieredFee([20, 50, 100, 500, 1000], [1.2, 1, 0.8, 0.6, 0.4, 0.01], 200)

/** One rule for every region, or rules by region. */
const feeSchedules: Record<string, FeeRule | Record<string, FeeRule>> = {
  jisuan: {
    浙江: tieredFee([200, 1000, 5000, 10000], [0.25, 0.2, 0.1, 0.05, 0.01], 200),
    辽宁: transferInLiaoning,
    其他: tieredFee([50, 500, 1000, 2000, 5000, 10000], [0.3, 0.25, 0.2, 0.15, 0.1, 0.05, 0.01], 200),
  },
  jingji: {
    浙江: tieredFee([2, 10, 100, 300, 500], [1, 0.6, 0.4, 0.2, 0.1, 0.05]),
    辽宁: contractInLiaoning,
    其他: tieredFee(contractBounds, contractRates),
  },
  shouyi: {
    浙江: tieredFee([20, 50, 200, 500, 1000], [1, 0.8, 0.6, 0.5, 0.4, 0.1]),
    重庆: inheritanceInChongqing,
    辽宁: tieredFee([20, 50, 500, 1000], [1.2, 1, 0.8, 0.5, 0.1]),
    其他: flatFee(0.02, 200),
  },
  dfshouyi: (amount) => `${toDecimalText(Number(inheritanceInChongqing(amount).toFixed(2)) / 2)}元`,
  ticun: { 辽宁: transferInLiaoning, 其他: flatFee(0.003, 100) },
  zhaiwu: flatFee(0.003),
  yizhuxiaoli: flatFee(0.015, 200),
  caichanqs: flatFee(0.002, 200),
  rsquanyi: flatFee(0.0001, 200),
  choujiang: flatFee(0.001, 500),
  shangshi: (amount) => Math.min(amount * 0.0005, 50_000),
  caipiao: {
    广东: (amount) => {
      if (amount <= 500_000) return '400元'
      if (amount <= 5_000_000) return '800元'
      return amount <= 10_000_000 ? '1500元' : '2000元'
    },
    江苏: tieredFee([100, 500, 1000], [0.08, 0.05, 0.03, 0.02], 500),
  },
  zhaotoubiao: {
    江苏: tieredFee([200, 500], [0.025, 0.2, 0.1], 500),
    浙江: (amount) => {
      if (amount < 5_000_000) return '300-1000'
      return amount <= 20_000_000 ? '1000-3000' : '1500-5000'
    },
  },
  diya: {
    浙江: (amount) => {
      if (amount < 100_000) return '100元'
      if (amount <= 1_000_000) return '200元'
      if (amount <= 3_000_000) return '300元'
      return amount <= 5_000_000 ? '500元' : '800元'
    },
    重庆: flatFee(0.002, 200),
  },
  danbao: flatFee(0.003, 200),
  paimai: tieredFee(contractBounds, contractRates, 200),
  chanquan: flatFee(0.02, 200),
  hunqiancaichan: (amount) => Math.max(amount * 0.002, 200).toFixed(2),
  zqhtjs: (amount) => atLeast400(contractInLiaoning(amount)),
  zqzxjs: (amount) => atLeast400(amount * 0.002),
  dengji: (amount) => toDecimalText(Math.max(amount * 0.003, 500)),
  savecc: (amount) => toDecimalText(amount * 0.02),
}

/** What a schedule charges for an amount in a region. */
export function scheduledFee(schedule: string, region: string, amount: string): string {
  const feeRules = feeSchedules[schedule]!
  const feeRule = typeof feeRules === 'function' ? feeRules : (feeRules[region] ?? feeRules.其他)!
  const fee = feeRule(Number(amount))
  return typeof fee === 'number' ? `${fee.toFixed(2)}元` : fee
}

/** The notary's fee for a matter, chosen by its name; empty where nothing is due. */
export function notaryFee(region: string, matter: string, amount: string): string {
  const { val, callback } = findPriceItem(notaryRegions, region, matter)!
  const fee = val ?? scheduledFee(callback!, region, amount)
  return fee === '0' ? '' : fee
}
