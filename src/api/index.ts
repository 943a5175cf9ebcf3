/** Requests to the server and permission checks, for pages. */
export { cameraAllowedInReview, cameraAllowedOnce, getCameraAuthFn } from './cameraNotice'
export { onRequestDropped } from './dropped'
export type { Envelope, ListPage } from './envelope'
export { ACA, allowMatter, isScoped, listsFor } from './permission'
export { quietly } from './quiet'
export { api } from './registry'
export { abortStream, httpStream } from './stream'
