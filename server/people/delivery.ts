import { createTransport } from 'nodemailer'
import { isDemo } from '../demo/isDemo.ts'
import { afterCommit } from '../storage/db.ts'
import { now } from '../time.ts'

async function sendByMail(address: string, text: string) {
  const { SMTP_URL, MAIL_FROM } = process.env
  if (!MAIL_FROM) throw new Error('MAIL_FROM is not set.')
  const subject = text.replace(/[：\s]*https?:.*/s, '')
  await createTransport(SMTP_URL).sendMail({ from: MAIL_FROM, to: { name: '', address }, subject, text })
}

const SMS_TIME_LIMIT = 10_000
async function sendBySms(mobile: string, text: string) {
  const { SMS_URL = '' } = process.env
  const answer = await fetch(SMS_URL, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ mobile, text }),
    signal: AbortSignal.timeout(SMS_TIME_LIMIT),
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

/** Sends a message by e-mail or SMS, or else prints it: the operator passes it on. The demonstration only has its outbox. */
export function deliver(target: string, text: string) {
  if (isDemo) return
  afterCommit(() => {
    const send = wayTo(target)
    if (!send) return printForOperator(target, text)
    send(target, text).catch((error) => {
      console.error('Not sent, please pass it on:', error)
      printForOperator(target, text)
    })
  })
}
