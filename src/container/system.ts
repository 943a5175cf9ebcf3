import { nextTick, ref } from 'vue'
import { platform as phone } from '@/utils/native'
import { topPage } from './stack'

/** The app's column is no wider than this, as in the style sheet. */
const MAX_WIDTH = 480

/** The height of the status bar in pixels, as in the style sheet. */
const measureStatusBar = () => Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--inset-top')) || 0

const windowChanges = ref(0)
/** A `computed` that calls `systemInfo` is computed anew. */
export const updateSystemInfo = () => windowChanges.value++

/** A browser counts as the Android app, and as the iOS app with `?os=ios` in front of the `#`. */
export function systemInfo() {
  void windowChanges.value
  const nativePlatform = phone()
  const system = nativePlatform === 'web' ? new URLSearchParams(location.search).get('os') : nativePlatform
  const platform: 'android' | 'ios' = system === 'ios' ? 'ios' : 'android'
  const version = (platform === 'ios' ? /OS (\d+(?:_\d+)*)/ : /Android (\d+(?:\.\d+)*)/).exec(navigator.userAgent)?.[1]
  return {
    platform,
    system: `${platform === 'ios' ? 'iOS' : 'Android'} ${version?.replaceAll('_', '.') ?? '15'}`,
    // Getters, because reading a size makes the browser lay out the whole page.
    get windowWidth() {
      return Math.min(innerWidth, MAX_WIDTH)
    },
    get windowHeight() {
      return innerHeight
    },
    get screenWidth() {
      return Math.min(innerWidth, MAX_WIDTH)
    },
    get screenHeight() {
      return innerHeight
    },
    get statusBarHeight() {
      return measureStatusBar()
    },
    appVersion: __APP_VERSION__,
  }
}

export const scrollTo = (offset: number) => topPage.value?.scrollBox?.scrollTo({ top: offset })
export const waitForDrawing = () => nextTick().then(() => new Promise<void>((resolve) => requestAnimationFrame(() => resolve())))
