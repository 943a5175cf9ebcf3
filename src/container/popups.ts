import { Popup } from 'vant'
import { getCurrentInstance, inject, onUnmounted, type SetupContext, shallowReactive, watch } from 'vue'
import { PAGE, type Page } from './page'

interface Open {
  page: Page | null
  close(): void
}
const open = shallowReactive<Open[]>([])

/** While a popup is open, a finger on it moves the popup and not the page that lies under it. */
export const hasPopup = (page: Page) => open.some((popup) => popup.page === page)

/** Closes the topmost popup over this page; false when there is none. */
export function closeTopPopup(visible?: Page): boolean {
  const popup = open.findLast(({ page }) => !page || page === visible)
  popup?.close()
  return !!popup
}

// Every sheet, dialog and picker of the kit is made of this one popup: each open one is noted, so that "back" closes it first.
type Setup = (props: { show: boolean }, context: SetupContext) => unknown
const kit = Popup as unknown as { setup: Setup }
const setup = kit.setup
kit.setup = (props, context) => {
  if (getCurrentInstance()) {
    const own: Open = { page: inject(PAGE, null), close: () => context.emit('update:show', false) }
    const note = (shown: boolean) => {
      const at = open.indexOf(own)
      if (at >= 0) open.splice(at, 1)
      if (shown) open.push(own)
    }
    watch(() => props.show, note, { immediate: true })
    onUnmounted(() => note(false))
  }
  return setup(props, context)
}
