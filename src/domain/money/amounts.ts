/** Keeps digits and dots only, while the user types an amount. */
export const filterAmountInput = (text: string) => text.replace(/[^\d.]/g, '')

/** An amount when its field is left: one dot, two decimals that are cut and not rounded, and never empty. */
export function normalizeAmount(text: string): string {
  if (!/[1-9]/.test(text)) return '0.00'
  const [integerPart = '', ...decimals] = filterAmountInput(text).split(/\.+/)
  return decimals.length ? `${integerPart}.${decimals.join('').slice(0, 2)}` : integerPart.replace(/^0+/, '')
}

const MAX_AMOUNT = 999_999_999_999.99

/** Reads an amount in yuan, as typed, into whole fen; an empty text is 0. `message` is the complaint, or empty. */
export function readAmount(amount: string | number): { fen: number; message: string } {
  const text = String(amount).replaceAll(',', '').trim()
  const fen = Math.round(Number(text) * 100)
  return { fen, message: validateAmount(text, fen) }
}

function validateAmount(text: string, fen: number): string {
  if (text && !/^[+-]?(\d+(\.\d*)?|\.\d+)$/.test(text)) return '金额必须是数字'
  if (fen < 0) return '金额不能为负数'
  if (/\.\d{3}/.test(text)) return '金额最多两位小数'
  return fen > MAX_AMOUNT * 100 ? '金额过大' : ''
}
