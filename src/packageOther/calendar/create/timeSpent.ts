import { computed, ref } from 'vue'
import { spentMinutes, spentText, type TimeUnit } from '@/domain/schedule/timeSpent'

const UNIT_KEY = 'timeCostUnit'

/** The time spent, in the unit that the user chose last. A stored time stays to the minute until the field itself is edited. */
export function useTimeSpent() {
  const unit = ref<TimeUnit>(localStorage.getItem(UNIT_KEY) === 'hour' ? 'hour' : 'minute')
  const exactTime = ref<{ minutes: number; decimals: number }>()
  const typedText = ref('')

  const text = computed({
    get: () => (exactTime.value ? spentText(exactTime.value.minutes, unit.value, exactTime.value.decimals) : typedText.value),
    set(newText: string) {
      exactTime.value = undefined
      typedText.value = newText
    },
  })
  const minutes = computed(() => exactTime.value?.minutes ?? spentMinutes(typedText.value, unit.value))

  const set = (count: number, decimals = 2) => (exactTime.value = { minutes: count, decimals })
  function setUnit(newUnit: TimeUnit) {
    unit.value = newUnit
    localStorage.setItem(UNIT_KEY, newUnit)
  }
  return { unit, setUnit, text, minutes, set }
}
