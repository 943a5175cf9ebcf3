import { ref, watch } from 'vue'
import type { CalendarEntry } from '@/domain/schedule/entries'

/** null all, 0 to do, 1 done. */
export type Status = 0 | 1 | null
const KEY = 'hstatus'
const statuses: Record<string, Status> = { 0: 0, 1: 1 }

/** Filters the schedule by status. The choice is kept for the next start of the app. */
export function useStatusFilter() {
  const status = ref<Status>(statuses[localStorage.getItem(KEY) ?? ''] ?? null)
  watch(status, (newStatus) => localStorage.setItem(KEY, JSON.stringify(newStatus)))
  const hasSelectedStatus = ({ hstatus }: CalendarEntry) => status.value === null || hstatus === status.value
  return { status, hasSelectedStatus }
}
