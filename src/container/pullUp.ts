const NEAR = 50
const PULL = 30

const isAtBottom = (box: HTMLElement) => box.scrollHeight - box.scrollTop - box.clientHeight < NEAR

/** Less than three screens are left below the visible part: a quick scroll passes two while the server answers. */
export const isNearEnd = (box: HTMLElement) => box.scrollHeight - box.scrollTop < 4 * box.clientHeight

/** Calls `reached` when the user scrolls to the bottom, or pulls up a page that is already there. */
export function usePullUp(reached: () => void) {
  let near = false
  let top = 0
  let start: number | undefined
  let lastWheel = 0

  function pulledUp(box: HTMLElement) {
    if (!isAtBottom(box)) return false
    near = true
    reached()
    return true
  }
  return {
    scrolled(box: HTMLElement) {
      const now = isAtBottom(box)
      // A page that became shorter is at its bottom without scrolling down: that does not count.
      if (now && !near && box.scrollTop > top) reached()
      near = now
      top = box.scrollTop
      // A gesture that scrolls does not count as a pull, too.
      start = undefined
    },
    touchstart({ touches }: TouchEvent) {
      start = touches[0]?.clientY
    },
    touchmove({ touches, currentTarget }: TouchEvent) {
      const pull = start === undefined ? 0 : start - touches[0]!.clientY
      if (pull > PULL && pulledUp(currentTarget as HTMLElement)) start = undefined
    },
    wheel({ deltaY, currentTarget, timeStamp }: WheelEvent) {
      const another = timeStamp - lastWheel > 400
      lastWheel = timeStamp
      const box = currentTarget as HTMLElement
      const ends = box.scrollTop + box.clientHeight >= box.scrollHeight - 1
      if (deltaY > 0 && another && ends) pulledUp(box)
    },
  }
}
