import { Popup } from 'vant'
import { getCurrentInstance, inject, onUnmounted, type SetupContext, shallowReactive, watch } from 'vue'
import { PAGE, type Page } from './page'

interface Open {
  page: Page | null
  close(): void
}
const open = shallowReactive<Open[]>([])

/** Whether a popup is open on this page. The page's pull-down and pull-up are off meanwhile. */
export const hasPopup = (page: Page) => open.some((popup) => popup.page === page)

/** Closes the topmost popup over this page; false when there is none. */
export function closeTopPopup(visible?: Page): boolean {
  const popup = open.findLast(({ page }) => !page || page === visible)
  popup?.close()
  return !!popup
}

// All sheets, dialogs and pickers of Vant use `Popup`. Its `setup` also records the open ones, so that "back" closes them first.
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
