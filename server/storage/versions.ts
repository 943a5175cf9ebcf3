import { readSetting, saveSetting } from './secrets.ts'

interface Version {
  version: string
  url: string
  msg: string
  force_update: number
}

const first: Version = { version: '1.0.0', url: '', msg: '', force_update: 0 }

/** The published version of a platform: 1 Android, 2 iOS. */
export const publishedVersion = (platform: string): Version => ({ ...first, ...JSON.parse(readSetting(`version ${platform}`) ?? '{}') })
export const publish = (platform: string, version: Partial<Version>) => saveSetting(`version ${platform}`, JSON.stringify(version))
