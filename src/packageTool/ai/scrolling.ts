import { onMounted, onScopeDispose } from 'vue'
import { isCovered, usePage, waitForDrawing } from '@/container'
import { onKeyboardHeight } from '@/phone/device/keyboard'

/** A few lines: a page that is scrolled this near to its end follows the end as it grows. */
const FOLLOW_DISTANCE = 120

/**
 * Keeps the end of the page in sight while it grows and when the keyboard comes, unless the user has scrolled away from it.
 * Returns a function that scrolls to the end in any case.
 */
export function useGrowingPage() {
  const page = usePage()
  const scrollToEnd = (behavior?: ScrollBehavior) => page.scrollBox?.scrollTo({ top: page.scrollBox.scrollHeight, behavior })

  let height = 0
  const growth = new ResizeObserver(() => {
    const box = page.scrollBox!
    const lostHeight = Math.max(0, height - box.clientHeight)
    height = box.clientHeight
    if (box.scrollHeight - box.scrollTop - height - lostHeight < FOLLOW_DISTANCE) scrollToEnd()
    else if (lostHeight) box.scrollTop += lostHeight
  })
  onMounted(() => {
    growth.observe(page.scrollBox!)
    growth.observe(page.scrollBox!.firstElementChild!)
  })
  onScopeDispose(() => growth.disconnect())

  // The keyboard takes its room from the page, and the phone's lower edge lies under it.
  const makeRoom = (keyboardHeight: number) => {
    page.scrollBox!.style.marginBottom = `${keyboardHeight}px`
    page.scrollBox!.style.setProperty('--safe', keyboardHeight ? '0px' : '')
  }
  onScopeDispose(onKeyboardHeight(makeRoom, () => !isCovered(page)))

  return () => waitForDrawing().then(() => scrollToEnd('smooth'))
}
