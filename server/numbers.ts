import { refuse } from './call.ts'

/** An amount in yuan as whole fen; an empty one is nothing. */
export function fen(text: string | undefined): number {
  const amount = Number((text || '0').replaceAll(',', ''))
  if (!Number.isFinite(amount)) refuse('金额必须是数字')
  return Math.round(amount * 100)
}
