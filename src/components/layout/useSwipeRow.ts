import { ref } from 'vue'
import { rowOffset, staysOpen } from './geometry'
import { rpxToPx } from './useLayout'

type Row = string | number

/** Closes the row that was moved last: only one row is open at a time, in all lists together. */
let closeLast: (() => void) | undefined

/**
 * Rows that slide to the left and uncover buttons, one row at a time:
 * `<div :style="swipe.style(row.id)" v-on="swipe.touches(row.id)">`.
 */
export function useSwipeRow(buttonsWidth = () => rpxToPx(135)) {
  const swipedRow = ref<Row>()
  const offset = ref(0)
  const isDragging = ref(false)
  let isOpen = false
  let start = { x: 0, y: 0 }
  /** Whether the finger moves sideways; undefined until that is clear. */
  let isSideways: boolean | undefined

  function close() {
    offset.value = 0
    isOpen = false
  }

  const touches = (row: Row) => ({
    touchstart({ touches: [finger] }: TouchEvent) {
      if (row !== swipedRow.value) close()
      if (closeLast !== close) closeLast?.()
      closeLast = close
      swipedRow.value = row
      start = { x: finger!.clientX, y: finger!.clientY }
      isSideways = undefined
    },
    touchmove(event: TouchEvent) {
      const x = event.touches[0]!.clientX - start.x
      const y = event.touches[0]!.clientY - start.y
      if (isSideways === undefined && Math.abs(x) !== Math.abs(y)) isSideways = Math.abs(x) > Math.abs(y)
      if (!isSideways) return
      // Keeps the page from scrolling while the row moves.
      if (event.cancelable) event.preventDefault()
      isDragging.value = true
      offset.value = rowOffset(x, buttonsWidth(), isOpen)
    },
    touchend({ changedTouches: [finger] }: TouchEvent) {
      isDragging.value = false
      if (!isSideways) return
      const limit = buttonsWidth()
      isOpen = staysOpen(finger!.clientX - start.x, limit, isOpen)
      offset.value = isOpen ? -limit : 0
    },
    touchcancel() {
      isDragging.value = false
      offset.value = isOpen ? -buttonsWidth() : 0
    },
  })

  const style = (row: Row) =>
    row === swipedRow.value && {
      transform: `translate3d(${offset.value}px, 0, 0)`,
      transition: isDragging.value ? 'none' : 'transform 0.6s cubic-bezier(0.18, 0.89, 0.32, 1)',
    }

  return { touches, style, close }
}
