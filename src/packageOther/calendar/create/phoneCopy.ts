import { ref } from 'vue'
import { addEvent, getCalendarPermission } from '@/common/tools/andriod_calendar'
import { phoneEvent } from '@/domain/schedule/phoneEvent'
import { cookieStorage } from '@/store/cookies'

const COPIES = 'createSysCalendar'

/** Whether the item is to be copied into the phone's calendar. New items begin as the last choice was. */
export const useCopying = (isStored: boolean) => ref(!isStored && cookieStorage.get(COPIES) === true)

export async function mayCopy(wanted: boolean): Promise<boolean> {
  const granted = await getCalendarPermission().catch(() => undefined)
  if (granted) cookieStorage.set(COPIES, wanted)
  return Boolean(granted)
}

/** Ignores errors: the item itself is saved already. */
export const copyToPhone = (...planned: Parameters<typeof phoneEvent>) => void addEvent(phoneEvent(...planned)).catch(() => undefined)
