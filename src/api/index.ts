/** Requests to the server and permission checks, for pages. */

export { onRequestDropped } from './answers/dropped'
export type { Envelope, ListPage } from './answers/envelope'
export { cameraAllowedInReview, cameraAllowedOnce, getCameraAuthFn } from './cameraNotice'
export { ACA, allowMatter, isScoped, listsFor } from './permission'
export { api } from './registry'
export { quietly } from './sending/quiet'
export { abortStream, httpStream } from './sending/stream'
