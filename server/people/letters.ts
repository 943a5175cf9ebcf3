import { table } from '../storage/db.ts'
import { now } from '../time.ts'
import type { User } from './accounts.ts'

/** A message by chat or e-mail. The demonstration has no service for them: the outbox page shows them. */
interface Letter {
  id: number
  target: string
  text: string
  sent_at: string
}
const letters = table<Letter>('letters', { target: 'text', text: 'text', sent_at: 'text' })

export type Way = '微信' | '邮箱'

/** Chat reaches only those who follow the service's official account and want to hear from it. */
export function sendLetter({ email, bind_wxgz, wxnotify, real_name }: User, ways: Way[], text: string) {
  for (const way of ways) {
    const target = way === '邮箱' ? email : bind_wxgz && wxnotify && `微信 ${real_name}`
    if (target) letters.insert({ target, text, sent_at: now() })
  }
}

export const latestLetters = () => letters.all({}, 'ORDER BY id DESC LIMIT 50')

/** Sends an e-mail to an address that may have no account yet. */
export const sendMail = (target: string, text: string) => letters.insert({ target, text, sent_at: now() })
