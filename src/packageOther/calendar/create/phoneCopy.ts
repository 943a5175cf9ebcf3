import { ref } from 'vue'
import { addEvent, getCalendarPermission } from '@/common/tools/andriod_calendar'
import { phoneEvent } from '@/domain/schedule/phoneEvent'
import { cookieStorage } from '@/store/cookies'

const COPY_KEY = 'createSysCalendar'

/** Whether the item is to be copied into the phone's calendar. New items begin as the last choice was. */
export const usePhoneCopy = (isStored: boolean) => ref(!isStored && cookieStorage.get(COPY_KEY) === true)

export async function saveCopyChoice(isCopied: boolean): Promise<boolean> {
  const permission = await getCalendarPermission().catch(() => undefined)
  if (permission) cookieStorage.set(COPY_KEY, isCopied)
  return Boolean(permission)
}

/** Ignores errors: the item itself is saved already. */
export const copyToPhone = (...eventArgs: Parameters<typeof phoneEvent>) => void addEvent(phoneEvent(...eventArgs)).catch(() => undefined)
