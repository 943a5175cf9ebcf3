import { computed, ref } from 'vue'
import { spentMinutes, spentText, type TimeUnit } from '@/domain/schedule/timeSpent'

const UNIT = 'timeCostUnit'

/** The time spent, in the unit that the user chose last. A stored time stays to the minute until the field itself is edited. */
export function useTimeSpent() {
  const unit = ref<TimeUnit>(localStorage.getItem(UNIT) === 'hour' ? 'hour' : 'minute')
  const known = ref<{ minutes: number; decimals: number }>()
  const typed = ref('')

  const text = computed({
    get: () => (known.value ? spentText(known.value.minutes, unit.value, known.value.decimals) : typed.value),
    set(entered: string) {
      known.value = undefined
      typed.value = entered
    },
  })
  const minutes = computed(() => known.value?.minutes ?? spentMinutes(typed.value, unit.value))

  const set = (count: number, decimals = 2) => (known.value = { minutes: count, decimals })
  function useUnit(chosen: TimeUnit) {
    unit.value = chosen
    localStorage.setItem(UNIT, chosen)
  }
  return { unit, useUnit, text, minutes, set }
}
