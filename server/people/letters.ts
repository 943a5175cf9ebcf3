import { defineTable } from '../storage/db.ts'
import { now } from '../time.ts'
import type { User } from './accounts.ts'
import { deliver } from './delivery.ts'

/** A message by chat, e-mail or SMS. */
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
    if (target) sendLetterTo(target, text)
  }
}

export const latestLetters = () => letters.all({}, 'ORDER BY id DESC LIMIT 50')

/** For an address or a number that may have no account yet. */
export function sendLetterTo(target: string, text: string) {
  letters.insert({ target, text, sent_at: now() })
  deliver(target, text)
}
