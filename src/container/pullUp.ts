const BOTTOM_MARGIN = 50
const PULL_DISTANCE = 30

const isAtBottom = (box: HTMLElement) => box.scrollHeight - box.scrollTop - box.clientHeight < BOTTOM_MARGIN

/** Less than three screens are left below the visible part: a quick scroll passes two while the server answers. */
export const isNearEnd = (box: HTMLElement) => box.scrollHeight - box.scrollTop < 4 * box.clientHeight

/** Calls `onBottom` when the user scrolls to the bottom, or pulls up a page that is already there. */
export function usePullUp(onBottom: () => void) {
  let wasAtBottom = false
  let lastScrollTop = 0
  let touchStartY: number | undefined
  let lastWheel = 0

  function tryReachBottom(box: HTMLElement) {
    if (!isAtBottom(box)) return false
    wasAtBottom = true
    onBottom()
    return true
  }
  return {
    trackScroll(box: HTMLElement) {
      const isNowAtBottom = isAtBottom(box)
      // A page that became shorter is at its bottom without scrolling down: that does not count.
      if (isNowAtBottom && !wasAtBottom && box.scrollTop > lastScrollTop) onBottom()
      wasAtBottom = isNowAtBottom
      lastScrollTop = box.scrollTop
      // A gesture that scrolls does not count as a pull, too.
      touchStartY = undefined
    },
    touchstart({ touches }: TouchEvent) {
      touchStartY = touches[0]?.clientY
    },
    touchmove({ touches, currentTarget }: TouchEvent) {
      const pull = touchStartY === undefined ? 0 : touchStartY - touches[0]!.clientY
      if (pull > PULL_DISTANCE && tryReachBottom(currentTarget as HTMLElement)) touchStartY = undefined
    },
    wheel({ deltaY, currentTarget, timeStamp }: WheelEvent) {
      const isNewGesture = timeStamp - lastWheel > 400
      lastWheel = timeStamp
      const box = currentTarget as HTMLElement
      const isAtEnd = box.scrollTop + box.clientHeight >= box.scrollHeight - 1
      if (deltaY > 0 && isNewGesture && isAtEnd) tryReachBottom(box)
    },
  }
}
