import { NUMERALS, numberOf } from './numerals.ts'

const amountInWords = new RegExp(`([${NUMERALS}]{2,30})[元圆](?:([${NUMERALS}])角)?(?:([${NUMERALS}])分)?`)
const amountInDigits = /(?<![\d,.])(?:[￥¥] ?\d[\d,]{0,20}(?:\.\d{1,4})?(?: ?[万亿]?元)?|\d[\d,]{0,20}(?:\.\d{1,4})? ?[万亿]?元)/
const anyAmount = new RegExp(`${amountInDigits.source}|${amountInWords.source}`, 'g')

const units: Record<string, number> = { 万: 10_000, 亿: 100_000_000 }
/** In yuan; nothing where the text names no amount. */
export function amountOf(text: string): number | undefined {
  const [, number, unit] = /([\d,]+(?:\.\d+)?)(?![\d,.]*\s*[%％])\s*([万亿])?/.exec(text) ?? []
  if (number) return Math.round(Number(number.replaceAll(',', '')) * (units[unit!] ?? 1) * 100) / 100
  const [, yuan, tenths = '', hundredths = ''] = amountInWords.exec(text) ?? []
  return yuan ? numberOf(yuan) + (10 * numberOf(tenths) + numberOf(hundredths)) / 100 : undefined
}

/** All amounts in a document as written, each once: contracts write the same amount in digits and in words. */
export function amountsIn(text: string): string[] {
  const writtenAmounts = new Map<number | undefined, string>()
  for (const [written] of text.matchAll(anyAmount)) {
    const amount = amountOf(written)
    if (!writtenAmounts.has(amount)) writtenAmounts.set(amount, written.replace(/\s/g, ''))
  }
  return [...writtenAmounts.values()]
}
