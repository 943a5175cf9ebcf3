import { computed, ref } from 'vue'
import { onNearEnd } from '@/container'

const BLOCK_SIZE = 50

/** The rows of a fully loaded list as far as the user has scrolled, because drawing hundreds at once is slow. */
export function useVisibleRows<T>(rows: () => T[]) {
  const visibleCount = ref(BLOCK_SIZE)
  onNearEnd(() => {
    if (visibleCount.value < rows().length) visibleCount.value += BLOCK_SIZE
  })
  return computed(() => rows().slice(0, visibleCount.value))
}
