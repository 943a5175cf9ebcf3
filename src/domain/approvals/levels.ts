const digits = '零一二三四五六七八九'
/** The number of a level in words; there are none from a hundred on. */
export function numberChinese(number: number): string {
  if (number < 1 || number > 99) return ''
  const [tens, ones] = [Math.floor(number / 10), number % 10]
  return `${tens > 1 ? digits[tens] : ''}${tens ? '十' : ''}${ones ? digits[ones] : ''}`
}

/** So many of a level's approvers must agree: all of them at most, and one at least. An empty quorum stays empty. */
export function quorum(wanted: number | string, approvers: number): number | string {
  if (wanted !== '' && Number(wanted) < 1) return 1
  return Number(wanted) > approvers ? Math.max(1, approvers) : wanted
}
