import { journal } from '@/phone/journal'
import { isNative } from '@/utils/native'

/** For browsers without `navigator.clipboard`: over plain http, or where an embedding page forbids it. */
function copySelection(text: string) {
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (!isCopied) throw new Error('The browser refused to copy.')
}

export async function copyText(text: string): Promise<void> {
  if (isNative()) {
    const { Clipboard } = await import('@capacitor/clipboard')
    return Clipboard.write({ string: text })
  }
  if (navigator.clipboard) await navigator.clipboard.writeText(text).catch(() => copySelection(text))
  else copySelection(text)
  journal.push({ service: 'clipboard' })
}
