const digits = ['零〇○', '一壹', '二贰两', '三叁', '四肆', '五伍', '六陆', '七柒', '八捌', '九玖']
const steps: Record<string, number> = { 十: 10, 拾: 10, 百: 100, 佰: 100, 千: 1000, 仟: 1000 }
const units: Record<string, number> = { 万: 10_000, 亿: 100_000_000 }

/** All signs of written numbers, for a character class in a pattern. */
export const NUMERALS = [...digits, ...Object.keys(steps), ...Object.keys(units)].join('')

const digitOf = (sign: string) => digits.findIndex((signs) => signs.includes(sign))

/** "12", "二十五", "壹拾万" or, sign by sign, "二〇二六". */
export function numberOf(text: string): number {
  if (/^\d/.test(text)) return Number(text)
  let [whole, part, digit] = [0, 0, 0]
  for (const sign of text) {
    if (units[sign]) {
      // "一亿二千万" and "两万亿".
      whole = sign === '万' ? whole + (part + digit) * units[sign] : (whole + part + digit) * units[sign]
      part = digit = 0
    } else if (steps[sign]) {
      part += (digit || 1) * steps[sign]
      digit = 0
    } else digit = 10 * digit + digitOf(sign)
  }
  return whole + part + digit
}
