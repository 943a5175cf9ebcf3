import { ref } from 'vue'
import { allDayLeads, availableLeads, leadOf, type ReminderLead, reminderAt } from '@/domain/schedule/reminders'
import { firmTime } from '@/domain/time/clock'

/** Chooses a reminder in a sheet that marks the current one. The time of the reminder stays the same if the start changes later. */
export function useReminder(form: { htime: string; remind_time: string }) {
  const request = ref({})
  /** `latestChoice`: the value chosen on this screen. `markedLead`: the value that the sheet marked when it opened. */
  let latestChoice: string | undefined
  let markedLead: string | undefined
  let isAllDay = false

  function openReminderSheet(leads: ReminderLead[]) {
    const now = firmTime()
    isAllDay = leads === allDayLeads
    const options = availableLeads(leads, form.htime, now)
    markedLead = options.find(({ value }) => value === latestChoice)?.value ?? leadOf(options, form.htime, form.remind_time, isAllDay)
    request.value = { timeStamp: Date.now(), show: true, title: '提醒时间', value: markedLead, options, noInput: true }
  }
  function setReminder({ value, label }: { value: string; label: string }) {
    // Nothing was marked and nothing chosen: the reminder stays.
    if (!label && markedLead === undefined) return
    latestChoice = value
    form.remind_time = value && reminderAt(form.htime, value, isAllDay)
  }
  const forgetChoice = () => (latestChoice = undefined)
  return { request, openReminderSheet, setReminder, forgetChoice }
}
