/** What a field for an amount takes while the user types. */
export const typedAmount = (text: string) => text.replace(/[^\d.]/g, '')

/** An amount when its field is left: one dot, two decimals that are cut and not rounded, and never empty. */
export function enteredAmount(text: string): string {
  if (!/[1-9]/.test(text)) return '0.00'
  const [whole = '', ...decimals] = typedAmount(text).split(/\.+/)
  return decimals.length ? `${whole}.${decimals.join('').slice(0, 2)}` : whole.replace(/^0+/, '')
}
