import { journal } from '@/phone/journal'
import { isNative } from '@/utils/native'

/** Opens the dialler with the first number in the text. */
export function dial(text: string) {
  const number = /\+?\d[\d\s()-]*/.exec(text)?.[0].replace(/[^+\d]/g, '')
  if (!number) return
  if (!isNative()) journal.push({ service: 'dialler', number })
  open(`tel:${number}`, '_self')
}
