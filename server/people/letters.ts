import { isDemo } from '../demo/isDemo.ts'
import { defineTable, run } from '../storage/db.ts'
import { now } from '../time.ts'
import type { User } from './accounts.ts'
import { deliver } from './delivery.ts'

/** A message by chat, e-mail or SMS. Only the demonstration keeps them, for its outbox: some hold links to files. */
interface Letter {
  id: number
  target: string
  text: string
  sent_at: string
}
const letters = defineTable<Letter>('letters', { target: 'text', text: 'text', sent_at: 'text' })

/** Chat reaches only those who follow the service's official account and want to hear from it. */
export function sendByChat({ bind_wxgz, wxnotify, real_name }: User, text: string) {
  if (bind_wxgz && wxnotify) sendLetterTo(`微信 ${real_name}`, text)
}

/** An address that is not activated may be a stranger's: it gets `neutralText`, without words of users or names of cases. */
export function sendByEmail({ email, active }: User, text: string, neutralText: string) {
  if (email) sendLetterTo(email, active ? text : neutralText)
}

/** Earlier versions kept the letters of a firm, too. */
export function removeFirmLetters() {
  if (!isDemo) run('DELETE FROM letters')
}

export const latestLetters = () => letters.all({}, 'ORDER BY id DESC LIMIT 50')

/** For an address or a number that may have no account yet. */
export function sendLetterTo(target: string, text: string) {
  if (isDemo) letters.insert({ target, text, sent_at: now() })
  deliver(target, text)
}
