import { isDemo } from '../demo/isDemo.ts'
import { afterCommit, defineTable } from '../storage/db.ts'
import { now } from '../time.ts'
import type { User } from './accounts.ts'

/** No service for SMS, chat or e-mail is connected. The demonstration has its outbox page; else the operator passes on what this prints. */
export function printForOperator(target: string, text: string) {
  // With control characters in a name, a terminal could show another recipient for somebody's code.
  if (!isDemo) afterCommit(() => console.log(`${now()} ${target}: ${text}`.replace(/[\s\p{C}]+/gu, ' ')))
}

/** A message by chat or e-mail. */
interface Letter {
  id: number
  target: string
  text: string
  sent_at: string
}
const letters = defineTable<Letter>('letters', { target: 'text', text: 'text', sent_at: 'text' })

export type LetterChannel = '微信' | '邮箱'

/** Chat reaches only those who follow the service's official account and want to hear from it. */
export function sendLetter({ email, bind_wxgz, wxnotify, real_name }: User, channels: LetterChannel[], text: string) {
  for (const channel of channels) {
    const target = channel === '邮箱' ? email : bind_wxgz && wxnotify && `微信 ${real_name}`
    if (target) sendMail(target, text)
  }
}

export const latestLetters = () => letters.all({}, 'ORDER BY id DESC LIMIT 50')

/** Sends an e-mail to an address that may have no account yet. */
export function sendMail(target: string, text: string) {
  letters.insert({ target, text, sent_at: now() })
  printForOperator(target, text)
}
