import { api } from '@/api'
import type { MatterType } from '@/domain/matters/matters'
import type { CalendarEntry } from '@/domain/schedule/entries'
import { saveItem } from './changes'

/** A schedule item on one day. For a series, the dialogs load and change only this day. */
export type Occurrence = Pick<CalendarEntry, 'rcode' | 'date' | 'repeat_rule'>

interface StoredItem {
  type: 0 | MatterType
  linkid: number
  /** Seconds; 0 for none. */
  htime: number
  endtime: number
  allday: 0 | 1
  remind_time: string
  hstatus: 0 | 1
}
interface ChatState {
  /** The user follows the official account, which brings the reminders. */
  bind_wxgz: boolean
  /** The user's chat account is bound to the app. */
  bind_wxun: boolean
}

const dayOf = ({ date }: Occurrence) => date.replaceAll('/', '-')

/** undefined when the request failed. */
export async function loadOccurrence(item: Occurrence): Promise<(StoredItem & ChatState) | undefined> {
  if (item.repeat_rule) {
    const request = api.record.getDetail<StoredItem & ChatState>(item.rcode, { repeat_modify_date: dayOf(item) })
    const answer = await request.catch(() => undefined)
    return answer?.code === 0 ? answer.data : undefined
  }
  const answer = await api.record.edit<ChatState & { record_data: StoredItem }>(item.rcode).catch(() => undefined)
  return answer?.code === 0 ? { ...answer.data, ...answer.data.record_data } : undefined
}

export const saveOccurrence = (changes: Record<string, unknown>, item: Occurrence) =>
  saveItem({ ...changes, ...(item.repeat_rule && { repeat_modify_type: 1, repeat_modify_date: dayOf(item) }) }, item.rcode)
