import { Popup } from 'vant'
import { getCurrentInstance, inject, onUnmounted, type SetupContext, shallowReactive, watch } from 'vue'
import { PAGE, type Page } from './page'

interface OpenPopup {
  page: Page | null
  close(): void
}
const openPopups = shallowReactive<OpenPopup[]>([])

/** Whether a popup is open on this page. The page's pull-down and pull-up are off meanwhile. */
export const hasPopup = (page: Page) => openPopups.some((popup) => popup.page === page)

/** Closes the topmost popup over this page; false when there is none. */
export function closeTopPopup(visiblePage?: Page): boolean {
  const popup = openPopups.filter(({ page }) => !page || page === visiblePage).at(-1)
  popup?.close()
  return !!popup
}

/** The place and the time at which the last tap began. */
let lastTap = { x: Number.NaN, y: Number.NaN, time: 0 }
addEventListener('pointerdown', ({ clientX: x, clientY: y, timeStamp: time }) => (lastTap = { x, y, time }), { capture: true })

let cover = { x: 0, y: 0, end: 0 }
/** Call it when something opens or closes: the second tap of a double tap would choose there what nobody has seen. */
export const coverLastTap = () => (cover = { ...lastTap, end: performance.now() + 400 })
export const isTapCovered = () => lastTap.time < cover.end && Math.hypot(lastTap.x - cover.x, lastTap.y - cover.y) < 20
// Only taps are dropped: the finger may scroll a page, or turn a wheel, that has just appeared under it.
for (const name of ['mousedown', 'click'])
  addEventListener(
    name,
    (event) => {
      // A click by a key has `detail` 0.
      if (!(event as MouseEvent).detail || !isTapCovered()) return
      event.preventDefault()
      event.stopPropagation()
    },
    { capture: true },
  )

// All sheets, dialogs and pickers of Vant use `Popup`. Its `setup` also records the open ones, so that "back" closes them first.
type Setup = (props: { show: boolean }, context: SetupContext) => unknown
const kit = Popup as unknown as { setup: Setup }
const setup = kit.setup
kit.setup = (props, context) => {
  if (getCurrentInstance()) {
    const popup: OpenPopup = { page: inject(PAGE, null), close: () => context.emit('update:show', false) }
    const recordVisibility = (isVisible: boolean) => {
      const at = openPopups.indexOf(popup)
      if (at >= 0) openPopups.splice(at, 1)
      if (isVisible) openPopups.push(popup)
      if (isVisible || at >= 0) coverLastTap()
    }
    watch(() => props.show, recordVisibility, { immediate: true })
    onUnmounted(() => recordVisibility(false))
  }
  return setup(props, context)
}
