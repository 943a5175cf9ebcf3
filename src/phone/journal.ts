import type { CalendarPermission } from './apps/calendar'

/** Answers of phone services in a browser. Tests set them before the app starts, or later. */
interface SimulatedAnswers {
  pushClientId?: string
  /** The WeChat account that signs in; null: the user cancelled. */
  wechat?: string | null
  apple?: string
  calendar?: CalendarPermission
  /** The album may not be written to. */
  albumRefused?: boolean
  /** What the user says, sentence by sentence. */
  speech?: string[]
}

declare global {
  interface Window {
    phoneJournal: typeof journal
    phoneAnswers?: SimulatedAnswers
  }
}

/** Calls of phone services in a browser, for tests to read. Never add passwords, session tokens or copied texts. */
export const journal: { service: string; [detail: string]: unknown }[] = []
if (typeof window !== 'undefined') window.phoneJournal = journal

export const simulatedAnswers = (): SimulatedAnswers => window.phoneAnswers ?? {}
