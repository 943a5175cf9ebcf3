import { type Ref, ref } from 'vue'
import { api, quietly } from '@/api'
import { systemInfo, toast } from '@/container'
import { installPackage, openStorePage } from '@/phone/app'
import { package_url } from '@/settings'
import { compareVersions } from '@/utils/versions'

interface PublishedVersion {
  version: string
  url: string
  msg: string
  force_update: number | string
}

export interface VersionCheck {
  /** Above 0: a newer version is published. Below 0: this one is newer, it is being reviewed. */
  ahead: number
  isForced: boolean
  msg: string
}

/** Storage key of the last installed version that was found published. It is kept when the session ends. */
const PUBLISHED_VERSION_KEY = 'published_version'

let versionCheck: Promise<VersionCheck | undefined> | undefined
let packageAddress = package_url

async function requestVersion(): Promise<VersionCheck | undefined> {
  const { platform, appVersion } = systemInfo()
  const answer = await quietly(() => api.user.getAppVersion<PublishedVersion | null>(platform === 'android' ? 1 : 2)).catch(() => undefined)
  const data = answer?.data
  if (!data) return undefined
  packageAddress = data.url || package_url
  return { ahead: compareVersions(data.version, appVersion), isForced: Number(data.force_update) === 1, msg: data.msg }
}

/** Compares the installed version with the published one, once per run. undefined when the request failed. */
export function checkVersion(): Promise<VersionCheck | undefined> {
  versionCheck ??= requestVersion().then((check) => {
    if (!check) versionCheck = undefined
    return check
  })
  return versionCheck
}

/** True once this version is published. Only the `reviewedPlatform` checks it; `initialValue` is its value until the answer comes. */
export function usePublished(reviewedPlatform: 'android' | 'ios', initialValue = false): Ref<boolean> {
  const { platform, appVersion } = systemInfo()
  const isReviewed = platform === reviewedPlatform
  // The stored version keeps the page from changing when the answer comes: a published version stays published.
  const isPublished = ref(!isReviewed || initialValue || localStorage.getItem(PUBLISHED_VERSION_KEY) === appVersion)
  if (isReviewed) {
    void checkVersion().then((check) => {
      if (!check) return
      isPublished.value = check.ahead >= 0
      if (isPublished.value) localStorage.setItem(PUBLISHED_VERSION_KEY, appVersion)
    })
  }
  return isPublished
}

/** Fetches and installs the new version, or opens the store on iOS. */
export async function updateApp() {
  if (systemInfo().platform === 'ios') return openStorePage()
  const failedStep = await installPackage(packageAddress)
  if (failedStep) toast(failedStep === 'download' ? '更新失败' : '安装失败')
}
