/** Lengths of the headers that pages draw themselves. `rpx` is the unit of which the window is 750 wide. */
import type { systemInfo } from '@/container'

export type Screen = Pick<ReturnType<typeof systemInfo>, 'platform' | 'windowWidth' | 'windowHeight' | 'screenHeight' | 'statusBarHeight'>

export const toPixels = (rpx: number, { windowWidth }: Pick<Screen, 'windowWidth'>) => Math.trunc((rpx / 750) * windowWidth)
export const toRpx = (pixels: number, { windowWidth }: Pick<Screen, 'windowWidth'>) => (750 * pixels) / windowWidth

/** Without `statusBarHeight` the status bar lies outside the window, as high as the difference to the screen. A browser has none. */
const statusBar = ({ statusBarHeight, screenHeight, windowHeight }: Screen, margin: number) =>
  statusBarHeight || Math.max(0, screenHeight - windowHeight - margin)

/** The tab header: a blank part over the status bar and a row of titles under it. */
export function headerHeights(screen: Screen) {
  const gap = toPixels(screen.platform === 'android' ? 16 : 8, screen)
  const band = toPixels(64, screen)
  const blankHeight = statusBar(screen, toPixels(40, screen)) + gap
  const rowHeight = band + toPixels(30, screen)
  return { topHeight: 2 * gap + band, blankHeight, rowHeight, headerHeight: blankHeight + rowHeight }
}

/** For pages that begin under the status bar without the tab header. */
export const barHeights = (screen: Screen) => ({
  barHeight: statusBar(screen, 20),
  gap: screen.platform === 'android' ? 8 : 4,
})

/** A bar of one row that a page draws itself: a blank part over the status bar, and the row between two gaps. */
export function topBarHeights(screen: Screen) {
  const { barHeight, gap } = barHeights(screen)
  const blankHeight = barHeight + gap
  return { gap, blankHeight, rowHeight: 32, topHeight: blankHeight + 32 + gap }
}

/** The offset of a row during a swipe, from 0 (closed) to −`limit` (open). `moved` is negative when the finger moves to the left. */
export const rowOffset = (moved: number, limit: number, isOpen: boolean) => Math.min(0, Math.max(-limit, isOpen ? moved - limit : moved))

/** Whether the row stays open when the finger is lifted. */
export const staysOpen = (moved: number, limit: number, isOpen: boolean) => moved < 0 && (isOpen || -moved > limit / 2)
