import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { defineTable } from './db.ts'

const settings = defineTable<{ id: number; name: string; value: string }>('settings', { name: 'text', value: 'text' }, ['unique name'])

export const readSetting = (name: string) => settings.find({ name })?.value
export function saveSetting(name: string, value: string) {
  const storedSetting = settings.find({ name })
  if (storedSetting) settings.update(storedSetting.id, { value })
  else settings.insert({ name, value })
}

/** This server's own key, made at its first start. */
function serverKey(): string {
  const storedKey = readSetting('key')
  if (storedKey) return storedKey
  const newKey = randomBytes(32).toString('hex')
  saveSetting('key', newKey)
  return newKey
}

export const signText = (text: string) => createHmac('sha256', serverKey()).update(text).digest('hex')
export function isSigned(text: string, signature: string): boolean {
  const expectedBytes = Buffer.from(signText(text))
  const signatureBytes = Buffer.from(signature)
  return expectedBytes.length === signatureBytes.length && timingSafeEqual(expectedBytes, signatureBytes)
}
export const randomName = () => randomBytes(16).toString('hex')
/** The code by which requests name a record, such as `case_code`. */
export const randomCode = () => randomName().slice(0, 12)
