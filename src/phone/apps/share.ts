import { toast } from '@/container'
import { copyText } from '@/phone/device/clipboard'
import { journal } from '@/phone/journal'
import { img_url, mini_program_id, share_picture_url, wap_url } from '@/settings'
import { isNative } from '@/utils/native'
import { openOutside } from './outside'
import { hasWechat } from './wechat'

interface ShareCard {
  title: string
  /** The page inside the mini program, with its query. */
  path: string
  imageUrl: string
}

/** Without WeChat, a dialog shows the card and copies its address. */
async function showCard({ title, path, imageUrl }: ShareCard) {
  journal.push({ service: 'share', title, path, imageUrl })
  const [{ showConfirmDialog }, { h }] = await Promise.all([import('vant/es/dialog'), import('vue')])
  // Chat apps end a link at the first Chinese character.
  const link = `${img_url}#${path}`.replace(/[^!-~]+/g, encodeURIComponent)
  const card = () =>
    h('div', [
      h('img', { src: imageUrl, alt: '', style: 'width: 100%; aspect-ratio: 5 / 4; border-radius: 8px; object-fit: cover' }),
      h('p', title),
      h('p', { class: 'quiet', style: 'overflow-wrap: anywhere' }, link),
    ])
  const dialog = {
    title: '复制并发送给好友',
    message: card,
    confirmButtonText: '复制链接',
    cancelButtonText: '关闭',
    closeOnPopstate: false,
  }
  const copyLink = () =>
    copyText(link).then(
      () => toast('已复制链接'),
      () => toast('复制失败'),
    )
  void showConfirmDialog(dialog).then(copyLink, () => undefined)
}

/** Sends a card to a WeChat chat, where it opens a page of the mini program. */
export async function onShareApp(title: string, path: string, imageUrl: string): Promise<void> {
  const canSend = isNative() && mini_program_id && (await hasWechat().catch(() => false))
  if (!canSend) return showCard({ title, path, imageUrl })
  try {
    const { CapacitorWechat } = await import('@capgo/capacitor-wechat')
    await CapacitorWechat.share({
      scene: 0,
      type: 'miniprogram',
      title,
      imageUrl,
      miniProgramUsername: mini_program_id,
      miniProgramPath: path,
      miniProgramType: 0,
      miniProgramWebPageUrl: wap_url,
    })
  } catch (error) {
    console.log('转发失败！', error)
  }
}

/** The card that a page returns in its share hook. `_done` is never called. */
export const onShareAppMessage = (title: string, path: string, _done?: () => void, imageUrl = ''): ShareCard => ({
  title,
  path,
  imageUrl: imageUrl || share_picture_url,
})

/** Opens the operator's customer-service chat; its address leads into WeChat. */
export async function openEnterpriseWechatCustomer(_enterprise: string, address: string): Promise<void> {
  if (!isNative()) journal.push({ service: 'customer-chat', address })
  if (address && (!isNative() || (await hasWechat()))) openOutside(address)
  else toast('当前环境不支持', { icon: 'error' })
}
