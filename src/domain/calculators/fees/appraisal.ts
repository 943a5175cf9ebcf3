import prices from '@/data/appraisal-prices.json'
import { findPriceItem, type PriceList } from './priceList'

/** A line of the price list. `unitprice` includes the unit; it is empty for notes. */
export interface AppraisalPrice {
  name: string
  unitprice: string
  desc: string
}

/** The base prices of judicial appraisals, in the order in which the regions publish them. */
export const appraisalRegions: PriceList<{ rows: AppraisalPrice[] }>[] = prices.regions

export const appraisalPrices = (region: string, category: string): AppraisalPrice[] =>
  findPriceItem(appraisalRegions, region, category)?.rows ?? []
