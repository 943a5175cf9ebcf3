import { computed, ref } from 'vue'
import { onNearEnd } from '@/container'

const BLOCK = 50

/** The rows of a fully loaded list as far as the user has scrolled, because drawing hundreds at once is slow. */
export function useVisibleRows<T>(rows: () => T[]) {
  const drawn = ref(BLOCK)
  onNearEnd(() => {
    if (drawn.value < rows().length) drawn.value += BLOCK
  })
  return computed(() => rows().slice(0, drawn.value))
}
