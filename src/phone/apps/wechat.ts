import { wechat_app_id, wechat_universal_link } from '@/settings'

/** Whether this build has a WeChat id and the phone has WeChat. Check it before using the plugin. */
export async function hasWechat(): Promise<boolean> {
  // Without the universal link, WeChat's library crashes the app on iOS.
  if (!wechat_app_id || !wechat_universal_link) return false
  const { CapacitorWechat } = await import('@capgo/capacitor-wechat')
  await CapacitorWechat.initialize({ appId: wechat_app_id, universalLink: wechat_universal_link })
  return (await CapacitorWechat.isInstalled()).installed
}
