import type { Envelope } from '@/api'
import { modal } from '@/container'

/** Asks the user, then deletes. True when the server has; a refusal has been told already. */
export async function deleted(request: () => Promise<Envelope<unknown>>, text = '此操作将删除该记录, 是否继续?', confirm = '删除') {
  if ((await modal({ text, confirm, confirmColor: 'var(--red-text)' })) !== 'confirm') return false
  return (await request().catch(() => undefined))?.code === 0
}
