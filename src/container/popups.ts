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

let lastTap = {}
addEventListener(
  'pointerdown',
  ({ clientX, clientY }) => (lastTap = { left: `${clientX - document.body.getBoundingClientRect().x}px`, top: `${clientY}px` }),
  { capture: true },
)
/** Covers the place of the last tap for a moment. */
export const cover = shallowReactive({ key: 0, style: lastTap })
/** Call it when something opens or closes: the second tap of a double tap would choose there what nobody has seen. */
export const coverLastTap = () => Object.assign(cover, { key: cover.key + 1, style: lastTap })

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
