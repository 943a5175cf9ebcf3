import { systemInfo } from '@/container'
import type { PosterText } from '@/domain/schedule/poster'
import { pictureAddress } from '@/session/pictures'

/**
 * Uses `fetch`, because an image element from another origin would block the export of the canvas.
 * The app's own pictures have relative addresses: for a phone the server is another origin, which may refuse them.
 */
export async function loadPicture(address: string): Promise<ImageBitmap> {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`)
  return createImageBitmap(await answer.blob())
}

/** A person's picture, or the default one if there is none or another server refuses it. */
export async function loadPortrait(path?: string): Promise<ImageBitmap> {
  const own = path && (await loadPicture(pictureAddress(path.replace(/^http:/, 'https:'))).catch(() => undefined))
  return own || loadPicture('images/portrait.png')
}

/** Pixels; a larger canvas stays empty on some phones. */
const MAX_PIXELS = 16_000_000

/** A canvas whose unit of length is 1/750 of the window's width. */
export function posterCanvas(width: number, height: number) {
  // As sharp as the screen shows it.
  const unit = Math.min((systemInfo().windowWidth / 750) * devicePixelRatio, Math.sqrt(MAX_PIXELS / (width * height)))
  const canvas = document.createElement('canvas')
  canvas.width = Math.trunc(width * unit)
  canvas.height = Math.trunc(height * unit)
  const pen = canvas.getContext('2d')!
  pen.scale(unit, unit)
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, width, height)
  return { pen, picture: () => canvas.toDataURL('image/png') }
}

export const posterFont = (size: number) => `${size}px -apple-system, "PingFang SC", "Noto Sans CJK SC", sans-serif`

/**
 * Draws a text whose Chinese characters have their top, or their middle, at `y`: they begin 0.88 of their size above the baseline.
 * `textBaseline` would place them differently in each browser.
 */
export function drawText(pen: CanvasRenderingContext2D, { text, x, y, size, colour, align = 'left', baseline = 'top' }: PosterText) {
  Object.assign(pen, { fillStyle: colour, font: posterFont(size), textAlign: align })
  pen.fillText(text, x, y + (baseline === 'top' ? 0.88 : 0.38) * size)
}

/** The middle of a picture, in a circle around a point. */
export function drawRound(pen: CanvasRenderingContext2D, picture: ImageBitmap, x: number, y: number, radius: number) {
  pen.save()
  pen.beginPath()
  pen.arc(x, y, radius, 0, 2 * Math.PI)
  pen.clip()
  const side = Math.min(picture.width, picture.height)
  const left = (picture.width - side) / 2
  const top = (picture.height - side) / 2
  pen.drawImage(picture, left, top, side, side, x - radius, y - radius, 2 * radius, 2 * radius)
  pen.restore()
}
