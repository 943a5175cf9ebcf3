import type { CalendarPermission } from './calendar'

/** What a browser answers in place of the phone. Tests set it, before the app starts or later. */
interface Answers {
  pushClientId?: string
  /** The WeChat account that signs in; null: the user turned back. */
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
    phoneAnswers?: Answers
  }
}

/** What was done in a browser in place of the phone, for tests to read. No password, session token or copied text belongs here. */
export const journal: { service: string; [detail: string]: unknown }[] = []
if (typeof window !== 'undefined') window.phoneJournal = journal

export const answers = (): Answers => window.phoneAnswers ?? {}
