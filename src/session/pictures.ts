import { img_url } from '@/settings'

/** A stored picture path is a full address or one on the server. */
export const pictureAddress = (path: string) => (/^https?:\/\//.test(path) ? path : img_url + path.replace(/^\//, ''))
