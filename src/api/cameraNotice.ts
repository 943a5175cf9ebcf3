import { modal } from '@/container'
import { commit, state } from '@/store'

/** Tells the user why the app is about to ask for the camera or the album, and keeps the answer under the key. */
export async function getCameraAuthFn(key: string, feature: string): Promise<{ key: string; value: 0 | 1 }> {
  const text = `为了【${feature}】功能，我们需要申请相机/相册存储权限。`
  const value = (await modal({ title: '权限提示', text })) === 'confirm' ? 1 : 0
  commit('SET_CAMERA_AUTH', { key, value })
  if (!value) console.log('用户点击取消')
  return { key, value }
}

const requestCamera = async (key: string, feature: string) => (await getCameraAuthFn(key, feature)).value === 1

/** For uploads that show the notice every time, but only while the app is being reviewed. */
export const requestCameraInReview = async (key: string, feature: string) => !state.version_audit_status || requestCamera(key, feature)

/** For uploads that ask until the user has agreed once in this run. */
export const requestCameraOnce = async (key: string, feature: string) => state.camera_auth[key] === 1 || requestCamera(key, feature)
