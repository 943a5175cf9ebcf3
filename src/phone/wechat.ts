import { wechat_app_id, wechat_universal_link } from '@/settings'

/** Whether WeChat knows this build and is on this phone. To be asked before its plugin is used. */
export async function hasWechat(): Promise<boolean> {
  // Without its link WeChat's library ends the app on iOS.
  if (!wechat_app_id || !wechat_universal_link) return false
  const { CapacitorWechat } = await import('@capgo/capacitor-wechat')
  await CapacitorWechat.initialize({ appId: wechat_app_id, universalLink: wechat_universal_link })
  return (await CapacitorWechat.isInstalled()).installed
}
