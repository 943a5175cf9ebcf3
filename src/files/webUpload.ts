import { onScopeDispose } from 'vue'
import { address, navigateTo } from '@/container'
import { img_url } from '@/settings'
import { commit, state } from '@/store'
import { cookieStorage } from '@/store/cookies'
import type { Owner, StoredFile } from './upload'

interface Receiver {
  onFile?: (file: StoredFile) => void
}
/** The receiver of the component that opened the current upload page. */
let currentReceiver: Receiver | undefined

/**
 * Returns a function that opens the server's upload page, where any file of the phone can be chosen.
 * Only the component that opened the page receives its files.
 */
export function useWebUpload(receiver: Receiver = {}) {
  onScopeDispose(() => {
    if (currentReceiver === receiver) currentReceiver = undefined
  })
  return (owner: Owner, extraValues: { textType?: number; sign?: string } = {}) => {
    currentReceiver = receiver
    commit('SET_UP_FILES', true)
    // The upload page does not get the app's cookies, so its address tells the space that stores the file.
    const org_id = cookieStorage.get('user_org_id')
    return openWebPage(address(`${img_url}files`, { ...owner, org_id, token: state.user_info.token, ...extraValues }))
  }
}

/** Shows a page of the web inside the app. */
export function openWebPage(url: string) {
  commit('SET_WEB_URL', url)
  return navigateTo('packageOther/open-web/index')
}

/** Takes what the upload page posts: `{ data: [{ action: { data: file } }] }`. */
export function onUploadMessage(message: unknown) {
  const { data } = (message ?? {}) as { data?: { action?: { data?: StoredFile } }[] }
  const file = Array.isArray(data) && data[0]?.action?.data
  if (!file) return
  commit('SET_FILE_OBJ', JSON.stringify(file))
  if (file.file_id) currentReceiver?.onFile?.(file)
}

/** Runs when the web page is closed. */
export function onWebPageClosed() {
  if (state.upFiles) commit('SET_UP_FILES', false)
  currentReceiver = undefined
}
