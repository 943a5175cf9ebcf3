import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { defineTable } from './db.ts'

const settings = defineTable<{ id: number; name: string; value: string }>('settings', { name: 'text', value: 'text' }, ['unique name'])

export const readSetting = (name: string) => settings.find({ name })?.value
export function saveSetting(name: string, value: string) {
  const kept = settings.find({ name })
  if (kept) settings.update(kept.id, { value })
  else settings.insert({ name, value })
}

/** This server's own key, made at its first start. */
function key(): string {
  const kept = readSetting('key')
  if (kept) return kept
  const made = randomBytes(32).toString('hex')
  saveSetting('key', made)
  return made
}

export const signText = (text: string) => createHmac('sha256', key()).update(text).digest('hex')
export function isSigned(text: string, signature: string): boolean {
  const expected = Buffer.from(signText(text))
  const given = Buffer.from(signature)
  return expected.length === given.length && timingSafeEqual(expected, given)
}
export const randomName = () => randomBytes(16).toString('hex')
/** The code by which requests name a record, such as `case_code`. */
export const randomCode = () => randomName().slice(0, 12)
