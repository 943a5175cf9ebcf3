import { computed, ref } from 'vue'
import { onNearEnd } from '@/container'

const BLOCK = 50

/** The rows of a list that came whole, as far down as the user has scrolled: hundreds at once would hold up the screen. */
export function useGrowing<T>(rows: () => T[]) {
  const drawn = ref(BLOCK)
  onNearEnd(() => {
    if (drawn.value < rows().length) drawn.value += BLOCK
  })
  return computed(() => rows().slice(0, drawn.value))
}
