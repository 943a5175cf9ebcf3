import type { Envelope } from '@/api'
import { modal } from '@/container'

/** Asks before something is deleted. A page that closes with it then sends the request through `submit` of its `useForm`. */
export const isSure = async (text = '此操作将删除该记录, 是否继续?', confirm = '删除') =>
  (await modal({ text, confirm, confirmColor: 'var(--red-text)' })) === 'confirm'

/** Asks the user, then deletes. True when the server has; a refusal has been told already. */
export async function deleted(request: () => Promise<Envelope<unknown>>, text?: string, confirm?: string) {
  return (await isSure(text, confirm)) && (await request().catch(() => undefined))?.code === 0
}
