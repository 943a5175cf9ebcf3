import { systemInfo } from '@/container'

/** Fetched before it is drawn: a picture of another address would make the canvas refuse its export. */
export async function loadPicture(address: string): Promise<ImageBitmap> {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`)
  return createImageBitmap(await answer.blob())
}

/** A canvas on which lengths are units of which the window is 750 wide. */
export function posterCanvas(width: number, height: number) {
  // As sharp as the screen shows it.
  const unit = (systemInfo().windowWidth / 750) * devicePixelRatio
  const canvas = document.createElement('canvas')
  canvas.width = Math.trunc(width * unit)
  canvas.height = Math.trunc(height * unit)
  const pen = canvas.getContext('2d')!
  pen.scale(unit, unit)
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, width, height)
  return { pen, picture: () => canvas.toDataURL('image/png') }
}

export const posterFont = (size: number, weight = 400) => `${weight} ${size}px -apple-system, "PingFang SC", "Noto Sans CJK SC", sans-serif`

/** A picture in a circle around a point. */
export function drawRound(pen: CanvasRenderingContext2D, picture: CanvasImageSource, x: number, y: number, radius: number) {
  pen.save()
  pen.beginPath()
  pen.arc(x, y, radius, 0, 2 * Math.PI)
  pen.clip()
  pen.drawImage(picture, x - radius, y - radius, 2 * radius, 2 * radius)
  pen.restore()
}
