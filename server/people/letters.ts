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

/**
 * Chat reaches only those who follow the service's official account and want to hear from it.
 * An e-mail address that is not activated may be a stranger's. It gets `neutralText`, which holds no words of users and no names of cases.
 */
export function sendLetter(user: User, channels: LetterChannel[], text: string, neutralText = text) {
  const { email, active, bind_wxgz, wxnotify, real_name } = user
  if (channels.includes('邮箱') && email) sendLetterTo(email, active ? text : neutralText)
  if (channels.includes('微信') && bind_wxgz && wxnotify) sendLetterTo(`微信 ${real_name}`, text)
}

export const latestLetters = () => letters.all({}, 'ORDER BY id DESC LIMIT 50')

/** For an address or a number that may have no account yet. */
export function sendLetterTo(target: string, text: string) {
  letters.insert({ target, text, sent_at: now() })
  deliver(target, text)
}
