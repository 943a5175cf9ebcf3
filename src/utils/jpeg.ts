/**
 * Converts a photo in HEIC, the format of iPhones, to JPEG, because most other devices cannot show it. Other files stay as they are.
 * The server's upload page contains the text of this function: it uses nothing else of this file.
 */
export async function toJpeg(file: File): Promise<File> {
  if (!/\.hei[cf]$/i.test(file.name)) return file
  const picture = Object.assign(new Image(), { src: URL.createObjectURL(file) })
  await picture.decode().catch(() => undefined)
  URL.revokeObjectURL(picture.src)
  const { naturalWidth, naturalHeight } = picture
  // 0 when this phone cannot read the photo.
  if (!naturalWidth) return file
  // A canvas of more pixels stays empty on some phones.
  const scale = Math.min(1, Math.sqrt(16_000_000 / (naturalWidth * naturalHeight)))
  const canvas = Object.assign(document.createElement('canvas'), { width: naturalWidth * scale, height: naturalHeight * scale })
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const content = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.9))
  return content ? new File([content], file.name.replace(/hei[cf]$/i, 'jpg'), { type: content.type }) : file
}
