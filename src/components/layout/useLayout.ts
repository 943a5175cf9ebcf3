import { computed } from 'vue'
import { systemInfo } from '@/container'
import { state } from '@/store'
import { barHeights, toPixels, toRpx } from './geometry'

export const rpxToPx = (length: number) => toPixels(length, systemInfo())
export const pxToRpx = (length: number) => toRpx(length, systemInfo())

/** The status bar and the gap under it, for pages that begin at the upper edge of the screen. */
export const calcHeight = () => barHeights(systemInfo())

/** Inline styles for content below the header that was measured last. */
export function useLayout() {
  const filterBar = systemInfo().platform === 'ios' ? 184 : 142
  const text = (property: string, pixels: () => number) => computed(() => `${property}: ${pixels()}px`)
  return {
    paddingHeaderHeight: text('padding-top', () => state.headerHeight),
    paddingStyle: text('padding-top', () => state.topHeight),
    topStyle4: text('top', () => state.headerHeight),
    topStyle5: text('top', () => state.headerHeight + rpxToPx(70)),
    cardStyle2: text('padding-top', () => state.topHeight + rpxToPx(filterBar)),
  }
}
