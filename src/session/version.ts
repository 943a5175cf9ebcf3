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
  forced: boolean
  msg: string
}

/** Storage key of the last installed version that was found published. It is kept when the session ends. */
const PUBLISHED = 'published_version'

let asked: Promise<VersionCheck | undefined> | undefined
let package_address = package_url

async function ask(): Promise<VersionCheck | undefined> {
  const { platform, appVersion } = systemInfo()
  const answer = await quietly(() => api.user.getAppVersion<PublishedVersion | null>(platform === 'android' ? 1 : 2)).catch(() => undefined)
  const data = answer?.data
  if (!data) return undefined
  package_address = data.url || package_url
  return { ahead: compareVersions(data.version, appVersion), forced: Number(data.force_update) === 1, msg: data.msg }
}

/** Compares the installed version with the published one, once per run. undefined when the request failed. */
export function checkVersion(): Promise<VersionCheck | undefined> {
  asked ??= ask().then((found) => {
    if (!found) asked = undefined
    return found
  })
  return asked
}

/** True once this version is published. Only the `reviewed` platform checks it; `meanwhile` is its value until the answer comes. */
export function usePublished(reviewed: 'android' | 'ios', meanwhile = false): Ref<boolean> {
  const { platform, appVersion } = systemInfo()
  const held = platform === reviewed
  // The stored version keeps the page from changing when the answer comes: a published version stays published.
  const published = ref(!held || meanwhile || localStorage.getItem(PUBLISHED) === appVersion)
  if (held) {
    void checkVersion().then((found) => {
      if (!found) return
      published.value = found.ahead >= 0
      if (published.value) localStorage.setItem(PUBLISHED, appVersion)
    })
  }
  return published
}

/** Fetches and installs the new version, or opens the store on iOS. */
export async function updateApp() {
  if (systemInfo().platform === 'ios') return openStorePage()
  const failed = await installPackage(package_address)
  if (failed) toast(failed === 'download' ? '更新失败' : '安装失败')
}
