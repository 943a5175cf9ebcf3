import catalogue from '@/data/notary-catalogue.json'
import { itemOf, type PriceList } from './priceList'
import { commonSingle, plain, schedule } from './tiered'

/** A notarial matter has a fixed fee text, or names the schedule by which its amount is charged. */
interface NotaryItem {
  val?: string
  callback?: string
}
export const notaryRegions: PriceList<NotaryItem>[] = catalogue.regions

/** A number is a fee in yuan with two decimals, a text is shown as it is. */
type Charge = (amount: number) => number | string

/** Each band at its own rate: bounds in 10,000 yuan, rates in per cent. */
function tiers(bounds: number[], percents: number[], minimum = 0) {
  const bands = schedule(
    bounds.map((bound) => bound * 10_000),
    percents,
  )
  return (amount: number) => commonSingle(amount, bands, { minimum })
}
const flat =
  (rate: number, minimum = 0) =>
  (amount: number) =>
    Math.max(amount * rate, minimum)

function atLeast400(fee: number) {
  const rounded = fee.toFixed(2)
  return Number(rounded) > 400 ? rounded : '400'
}

const contractBounds = [2, 5, 10, 50, 100, 200, 300, 400]
const contractRates = [1, 0.8, 0.6, 0.5, 0.4, 0.3, 0.2, 0.1, 0.05]
const transferInLiaoning = tiers([50, 500, 5000, 10000], [0.25, 0.2, 0.1, 0.05, 0.01], 200)
const contractInLiaoning = tiers(contractBounds, [0.8, 0.64, 0.48, 0.4, 0.32, 0.24, 0.16, 0.08, 0.04], 200)
const inheritanceInChongqing = tiers([20, 50, 100, 500, 1000], [1.2, 1, 0.8, 0.6, 0.4, 0.01], 200)

/** One rule for every region, or rules by region. */
const schedules: Record<string, Charge | Record<string, Charge>> = {
  jisuan: {
    浙江: tiers([200, 1000, 5000, 10000], [0.25, 0.2, 0.1, 0.05, 0.01], 200),
    辽宁: transferInLiaoning,
    其他: tiers([50, 500, 1000, 2000, 5000, 10000], [0.3, 0.25, 0.2, 0.15, 0.1, 0.05, 0.01], 200),
  },
  jingji: {
    浙江: tiers([2, 10, 100, 300, 500], [1, 0.6, 0.4, 0.2, 0.1, 0.05]),
    辽宁: contractInLiaoning,
    其他: tiers(contractBounds, contractRates),
  },
  shouyi: {
    浙江: tiers([20, 50, 200, 500, 1000], [1, 0.8, 0.6, 0.5, 0.4, 0.1]),
    重庆: inheritanceInChongqing,
    辽宁: tiers([20, 50, 500, 1000], [1.2, 1, 0.8, 0.5, 0.1]),
    其他: flat(0.02, 200),
  },
  dfshouyi: (amount) => `${plain(Number(inheritanceInChongqing(amount).toFixed(2)) / 2)}元`,
  ticun: { 辽宁: transferInLiaoning, 其他: flat(0.003, 100) },
  zhaiwu: flat(0.003),
  yizhuxiaoli: flat(0.015, 200),
  caichanqs: flat(0.002, 200),
  rsquanyi: flat(0.0001, 200),
  choujiang: flat(0.001, 500),
  shangshi: (amount) => Math.min(amount * 0.0005, 50_000),
  caipiao: {
    广东: (amount) => {
      if (amount <= 500_000) return '400元'
      if (amount <= 5_000_000) return '800元'
      return amount <= 10_000_000 ? '1500元' : '2000元'
    },
    江苏: tiers([100, 500, 1000], [0.08, 0.05, 0.03, 0.02], 500),
  },
  zhaotoubiao: {
    江苏: tiers([200, 500], [0.025, 0.2, 0.1], 500),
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
    重庆: flat(0.002, 200),
  },
  danbao: flat(0.003, 200),
  paimai: tiers(contractBounds, contractRates, 200),
  chanquan: flat(0.02, 200),
  hunqiancaichan: (amount) => Math.max(amount * 0.002, 200).toFixed(2),
  zqhtjs: (amount) => atLeast400(contractInLiaoning(amount)),
  zqzxjs: (amount) => atLeast400(amount * 0.002),
  dengji: (amount) => plain(Math.max(amount * 0.003, 500)),
  savecc: (amount) => plain(amount * 0.02),
}

/** What a schedule charges for an amount in a region. */
export function scheduledFee(schedule: string, region: string, amount: string): string {
  const charges = schedules[schedule]!
  const charge = typeof charges === 'function' ? charges : (charges[region] ?? charges.其他)!
  const fee = charge(Number(amount))
  return typeof fee === 'number' ? `${fee.toFixed(2)}元` : fee
}

/** The notary's fee for a matter, chosen by its name; empty where nothing is due. */
export function notaryFee(region: string, matter: string, amount: string): string {
  const { val, callback } = itemOf(notaryRegions, region, matter)!
  const fee = val ?? scheduledFee(callback!, region, amount)
  return fee === '0' ? '' : fee
}
