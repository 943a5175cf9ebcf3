import { firmTime, firmToday, momentOf } from './clock'

const dayLength = 86_400_000

export interface DueLabel {
  text: string
  /** Less than 30 days ahead or past: it is shown in red. */
  near: boolean
}

/** A text without a time means midnight in UTC, not in the firm's time. */
const endOf = (text: string) => (text.length > 10 ? momentOf(text) : firmTime(text).valueOf())

function dueLabel(end: string | null | undefined, today: number): DueLabel {
  const days = (endOf((end ?? '').trim()) - today) / dayLength
  if (Number.isNaN(days)) return { text: '未设置', near: false }
  const told = days > 0 ? `${Math.round(days)}天后到期` : `已过期${Math.round(-days)}天`
  return { text: `${end}（${told}）`, near: Math.abs(days) < 30 }
}

// The two labels differ on the last day: a project is still due on it, a client's contract has ended.

/** How far the end of a project lies from today's first minute. */
export const projectDue = (end?: string | null, today = firmToday()) => dueLabel(end, momentOf(today))

/** How far the end of a client's contract lies from today, in whole days. */
export const contractDue = (end?: string | null, today = firmToday()) => dueLabel(end, firmTime(today).valueOf())
