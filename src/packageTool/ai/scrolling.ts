import { onMounted, onUnmounted } from 'vue'
import { nextDrawing, usePage } from '@/container'

/** A few lines: who is no farther from the end follows it. */
const NEAR = 120

/** Keeps the end of the page in sight while it grows, unless the user has scrolled away from it. Answers what leads there in any case. */
export function useGrowingPage() {
  const page = usePage()
  const toEnd = () => page.box?.scrollTo({ top: page.box.scrollHeight, behavior: 'smooth' })
  const growth = new ResizeObserver(() => {
    const { scrollHeight, scrollTop, clientHeight } = page.box!
    if (scrollHeight - scrollTop - clientHeight < NEAR) toEnd()
  })
  onMounted(() => growth.observe(page.box!.firstElementChild!))
  onUnmounted(() => growth.disconnect())
  return () => nextDrawing().then(toEnd)
}
