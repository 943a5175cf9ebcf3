import { setTimeout } from 'node:timers/promises'
import { createTransport } from 'nodemailer'
import { isDemo } from '../demo/isDemo.ts'
import { afterCommit } from '../storage/db.ts'
import { now } from '../time.ts'

/** A service that takes longer counts as out of reach: the user is waiting. */
const TIME_LIMIT = 10_000

async function sendByMail(address: string, text: string) {
  const { SMTP_URL, MAIL_FROM } = process.env
  if (!MAIL_FROM) throw new Error('MAIL_FROM is not set.')
  const subject = text.replace(/[：\s]*https?:.*/s, '')
  const mail = createTransport(SMTP_URL).sendMail({ from: MAIL_FROM, to: { name: '', address }, subject, text })
  if (!(await Promise.race([mail, setTimeout(TIME_LIMIT)]))) throw new Error('The mail server does not answer.')
}

async function sendBySms(mobile: string, text: string) {
  const { SMS_URL = '' } = process.env
  const answer = await fetch(SMS_URL, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ mobile, text }),
    signal: AbortSignal.timeout(TIME_LIMIT),
  })
  if (!answer.ok) throw new Error(`The SMS service answers ${answer.status} ${await answer.text()}`)
}

/** The way to a number or an address, if the firm has connected one. */
export function wayTo(target: string) {
  const { SMTP_URL, SMS_URL } = process.env
  if (/^\S+@\S+$/.test(target)) return SMTP_URL ? sendByMail : undefined
  return SMS_URL && /^\d+$/.test(target) ? sendBySms : undefined
}

/** With control characters in a name, a terminal could show another recipient for somebody's code. */
const printForOperator = (target: string, text: string) => console.log(`${now()} ${target}: ${text}`.replace(/[\s\p{C}]+/gu, ' '))

async function sendOrPrint(target: string, text: string): Promise<boolean> {
  const send = wayTo(target)
  try {
    if (send) await send(target, text)
    else printForOperator(target, text)
    return Boolean(send)
  } catch (error) {
    console.error('Not sent, please pass it on:', error)
    printForOperator(target, text)
    return false
  }
}

/**
 * Sends a message by e-mail or SMS, or else prints it: the operator passes it on. False if it was printed.
 * The demonstration only has its outbox.
 */
export const deliver = (target: string, text: string) =>
  new Promise<boolean>((resolve) => (isDemo ? resolve(true) : afterCommit(() => resolve(sendOrPrint(target, text)))))
