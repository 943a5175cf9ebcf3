import type { Envelope } from '@/api'
import { modal, prepareRefresh } from '@/container'

/** Asks before a deletion. If the deletion closes the page, send its request by `submit` of `useForm`. */
export const confirmDeletion = async (text = '此操作将删除该记录, 是否继续?', confirm = '删除') =>
  (await modal({ text, confirm, confirmColour: 'var(--red-text)' })) === 'confirm'

/** Sends a change that does not close the page. True when the server has accepted it; the request shows any error. */
export async function sendChange(request: () => Promise<Envelope<unknown>>) {
  const refreshIfLeft = prepareRefresh()
  const isDone = (await request().catch(() => undefined))?.code === 0
  if (isDone) refreshIfLeft()
  return isDone
}

/** Sends a change that follows a save. If it fails, the user hears that this part is missing, `missingPart`, and can try again. */
export async function sendFollowUp(request: () => Promise<Envelope<unknown>>, missingPart: string) {
  while (!(await sendChange(request))) if ((await modal({ text: `${missingPart}，是否重试？`, confirm: '重试' })) !== 'confirm') return
}

/** Asks the user, then deletes. */
export const confirmAndDelete = async (request: () => Promise<Envelope<unknown>>, text?: string, confirm?: string) =>
  (await confirmDeletion(text, confirm)) && (await sendChange(request))
