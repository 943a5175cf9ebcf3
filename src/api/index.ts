/** Requests to the server and permission checks, for pages. */

export { onRequestDropped } from './answers/droppedRequests'
export type { Envelope, ListPage } from './answers/envelope'
export { getCameraAuthFn, requestCameraInReview, requestCameraOnce } from './cameraNotice'
export { ACA, hasMatterPermissions, loadMatterPermissions, matterPermissions } from './permission'
export { api } from './registry'
export { quietly } from './sending/quiet'
export { abortStream, httpStream } from './sending/stream'
