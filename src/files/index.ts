/** Everything that pages do with files: pick, store, show and pass them on. */
export { copyLink, downloadAndOpen } from './download'
export { uploadPicture } from './picture'
export { previewFile, previewPictures } from './preview'
export { type Owner, pickAndUpload, type StoredFile } from './upload'
export { onUploadMessage, onWebPageClosed, openWebPage, useWebUpload } from './webUpload'
