import { addToCalendar, requestCalendar } from '@/phone/apps/calendar'

/** The phone's calendar on Android. Elsewhere the pages do not offer it. */

interface Result<T = ''> {
  /** 0: done, 1: failed. */
  code: 0 | 1
  data: T
  msg: string
}

export interface PhoneEvent {
  title: string
  subtitle: string
  description: string
  /** In milliseconds, as the end. */
  dtstart: number
  dtend: number
  /** The lead of the reminder in minutes. */
  inAdvance: number
}

const refuse = (msg: string) => Promise.reject<never>({ code: 1, data: '', msg } satisfies Result)

/** Fails with the result when the user refuses. */
export async function getCalendarPermission(): Promise<Result> {
  const answer = await requestCalendar()
  if (answer === 'denied') return refuse('权限被永久拒绝了')
  if (answer !== 'granted') return refuse('权限被临时拒绝了')
  return { code: 0, data: '', msg: '授权成功' }
}

/** Copies an event with its reminder. The permission has been asked before. */
export async function addEvent({
  title,
  subtitle,
  description,
  dtstart,
  dtend,
  inAdvance,
}: PhoneEvent): Promise<Result<{ event_id: string }>> {
  const event_id = await addToCalendar({ title, location: subtitle, description, start: dtstart, end: dtend, reminder: inAdvance })
  if (!event_id) return refuse('创建系统日历事件失败')
  return { code: 0, data: { event_id }, msg: '操作成功11' }
}
