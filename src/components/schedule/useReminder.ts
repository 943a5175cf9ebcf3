import { ref } from 'vue'
import { allDayLeads, type Lead, leadOf, openLeads, reminderAt } from '@/domain/schedule/reminders'
import { firmTime } from '@/domain/time/clock'

/** Chooses a reminder in a sheet that marks the current one. The time of the reminder stays the same if the start changes later. */
export function useReminder(form: { htime: string; remind_time: string }) {
  const request = ref({})
  /** `latest`: the value chosen on this screen. `marked`: the value that the sheet marked when it opened. */
  let latest: string | undefined
  let marked: string | undefined
  let isAllDay = false

  function choose(leads: Lead[]) {
    const now = firmTime()
    isAllDay = leads === allDayLeads
    const options = openLeads(leads, form.htime, now)
    marked = options.find(({ value }) => value === latest)?.value ?? leadOf(options, form.htime, form.remind_time, isAllDay)
    request.value = { timeStamp: Date.now(), show: true, title: '提醒时间', value: marked, options, noInput: true }
  }
  function take({ value, label }: { value: string; label: string }) {
    // Nothing was marked and nothing chosen: the reminder stays.
    if (!label && marked === undefined) return
    latest = value
    form.remind_time = value && reminderAt(form.htime, value, isAllDay)
  }
  const forget = () => (latest = undefined)
  return { request, choose, take, forget }
}
