const digits = '零一二三四五六七八九'
/** The number of a level in Chinese, from 1 to 99; empty for all others. */
export function numberChinese(number: number): string {
  if (number < 1 || number > 99) return ''
  const tens = Math.floor(number / 10)
  const ones = number % 10
  return `${tens > 1 ? digits[tens] : ''}${tens ? '十' : ''}${ones ? digits[ones] : ''}`
}

/** How many approvers of a level must agree: at least 1, at most all. An empty number stays empty. */
export function quorum(requestedCount: number | string, approverCount: number): number | string {
  if (requestedCount !== '' && Number(requestedCount) < 1) return 1
  return Number(requestedCount) > approverCount ? Math.max(1, approverCount) : requestedCount
}
