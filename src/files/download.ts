import { hideLoading, modal, showLoading, toast, trackPage } from '@/container'
import { copyText } from '@/phone/device/clipboard'
import { openDocument } from '@/phone/device/documents'

/** Downloads a stored file to the phone and opens it. */
export async function downloadAndOpen(address: string, name: string, title = '下载中...') {
  showLoading(title)
  const failure = await openDocument(address, name, trackPage()).then(
    () => '',
    (error: Error) => error.message,
  )
  hideLoading()
  if (failure) toast(failure)
}

/** Shows an address, or a text about it, in a dialog with a button that copies the address. */
export async function copyLink(address: string, { title = '复制并发送给好友', text = address } = {}) {
  const answer = await modal({ title, text, confirm: '复制链接' })
  if (answer !== 'confirm') return
  const isCopied = await copyText(address).then(
    () => true,
    () => false,
  )
  if (isCopied) toast('已复制下载链接', { icon: 'success', duration: 2000 })
  else toast('复制失败')
}
