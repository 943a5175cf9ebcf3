import { share_picture_url } from '@/settings'
import { state } from '@/store'

/** The card with which the user recommends the app. */
export const appCard = () => ({
  title: `${state.user_info.user?.real_name ?? ''} 分享了一个办案利器`.trim(),
  path: '/packageOther/login-guide/index',
  imageUrl: share_picture_url,
})
