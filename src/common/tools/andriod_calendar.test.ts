// @vitest-environment happy-dom
import { CapacitorCalendar } from '@ebarooni/capacitor-calendar'
import { afterEach, expect, it, vi } from 'vitest'
import type { CalendarPermission } from '@/phone/apps/calendar'
import { addEvent, getCalendarPermission } from './andriod_calendar'

vi.mock('@ebarooni/capacitor-calendar', () => ({ CapacitorCalendar: { createEvent: vi.fn() } }))
afterEach(() => vi.unstubAllGlobals())

it.each<[CalendarPermission, 'resolves' | 'rejects', object]>([
  ['granted', 'resolves', { code: 0, data: '', msg: '授权成功' }],
  ['prompt-with-rationale', 'rejects', { code: 1, data: '', msg: '权限被临时拒绝了' }],
  ['denied', 'rejects', { code: 1, data: '', msg: '权限被永久拒绝了' }],
])('getCalendarPermission with the answer "%s" %s', async (calendar, how, result) => {
  window.phoneAnswers = { calendar }
  await expect(getCalendarPermission())[how].toEqual(result)
})

it('copies an event with a reminder before its start', async () => {
  vi.stubGlobal('Capacitor', { getPlatform: () => 'android' })
  const create = vi.mocked(CapacitorCalendar.createEvent)
  const event = { title: '开庭', subtitle: '关联案件：甲诉乙', description: '', dtstart: 1_800_000, dtend: 9_000_000, inAdvance: 30 }

  create.mockResolvedValueOnce({ id: '12', ics: null })
  await expect(addEvent(event)).resolves.toEqual({ code: 0, data: { event_id: '12' }, msg: '操作成功11' })
  expect(create).toHaveBeenCalledWith(
    expect.objectContaining({ location: '关联案件：甲诉乙', startDate: 1_800_000, alerts: [-30], calendarId: '1' }),
  )

  create.mockResolvedValueOnce({ id: null, ics: null })
  await expect(addEvent(event)).rejects.toEqual({ code: 1, data: '', msg: '创建系统日历事件失败' })
})
