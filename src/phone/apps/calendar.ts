import type { PermissionState } from '@capacitor/core'
import { journal, simulatedAnswers } from '@/phone/journal'
import { isNative } from '@/utils/native'

/** "denied": the phone will not ask again. The two prompts: refused this time. */
export type CalendarPermission = PermissionState

export interface CalendarEvent {
  title: string
  location: string
  description: string
  /** In milliseconds, as the end. */
  start: number
  end: number
  /** How many minutes before the start the phone reminds of it. */
  reminder: number
}

/** Asks for permission to read and write the phone's calendar. */
export async function requestCalendar(): Promise<CalendarPermission> {
  if (!isNative()) return simulatedAnswers().calendar ?? 'granted'
  const { CapacitorCalendar } = await import('@ebarooni/capacitor-calendar')
  return (await CapacitorCalendar.requestFullCalendarAccess()).result
}

/** Adds an event to the phone's first calendar and returns its id; null when the phone did not store it. */
export async function addToCalendar({ reminder, ...event }: CalendarEvent): Promise<string | null> {
  if (!isNative()) {
    const entry = journal.push({ service: 'calendar', ...event, reminder })
    return String(entry)
  }
  const { CapacitorCalendar } = await import('@ebarooni/capacitor-calendar')
  const { title, location, description, start: startDate, end: endDate } = event
  const { id } = await CapacitorCalendar.createEvent({
    title,
    location,
    description,
    startDate,
    endDate,
    calendarId: '1',
    // Minutes from the start; negative means before it.
    alerts: [-reminder],
  })
  return id
}
