const NEAR = 50
const PULL = 30

const isAtBottom = (box: HTMLElement) => box.scrollHeight - box.scrollTop - box.clientHeight < NEAR

/** Less than three screens lie below what the user sees: a quick thumb passes two while the server answers. */
export const isNearEnd = (box: HTMLElement) => box.scrollHeight - box.scrollTop < 4 * box.clientHeight

/** Tells when the user comes to the bottom: by scrolling there, or by pulling up a page that ends already. */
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
      // A page that became shorter ends here by itself.
      if (now && !near && box.scrollTop > top) reached()
      near = now
      top = box.scrollTop
      // The gesture that scrolled here has told already.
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
