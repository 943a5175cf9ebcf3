import { firmTime, firmToday, timestampOf } from './clock'

const DAY_LENGTH = 86_400_000

export interface DueLabel {
  text: string
  /** Less than 30 days ahead or past: it is shown in red. */
  isNear: boolean
}

/** A text without a time means midnight in UTC, not in the firm's time. */
const endTimestamp = (text: string) => (text.length > 10 ? timestampOf(text) : firmTime(text).valueOf())

function dueLabel(end: string | null | undefined, today: number): DueLabel {
  const days = (endTimestamp((end ?? '').trim()) - today) / DAY_LENGTH
  if (Number.isNaN(days)) return { text: '未设置', isNear: false }
  const distanceText = days > 0 ? `${Math.round(days)}天后到期` : `已过期${Math.round(-days)}天`
  return { text: `${end}（${distanceText}）`, isNear: Math.abs(days) < 30 }
}

// The two labels differ on the last day: a project is still due on it, a client's contract has ended.

/** How far the end of a project lies from today's first minute. */
export const projectDue = (end?: string | null, today = firmToday()) => dueLabel(end, timestampOf(today))

/** How far the end of a client's contract lies from today, in whole days. */
export const contractDue = (end?: string | null, today = firmToday()) => dueLabel(end, firmTime(today).valueOf())
