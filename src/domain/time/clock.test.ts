import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { sealTerm } from '@/domain/matters/court/preservations'
import { phoneEvent } from '../schedule/phoneEvent'
import { reminderAt, reminderRefusal } from '../schedule/reminders'
import { defaultStart } from '../schedule/span'
import { minutesBetween } from '../schedule/timeSpent'
import { todoSections } from '../schedule/todos'
import { firmTime, firmToday, timestampOf } from './clock'
import { projectDue } from './dueDate'
import { lunarText } from './lunar'
import { weeksOfMonth } from './month'
import { periodRange } from './periods'
import { dateLabel, timeText } from './times'
import { CURRENT_WEEK, weeksAround } from './weeks'

const originalZone = process.env.TZ

// In March 2027 New York's clocks skip 02:30 on the 14th; China's skipped an hour on 4 May 1986; Samoa had no 30 December 2011.
describe.each(['Asia/Shanghai', 'Asia/Tokyo', 'America/New_York', 'Pacific/Apia', 'UTC'])('with the phone in %s', (zone) => {
  beforeAll(() => {
    process.env.TZ = zone
    vi.useFakeTimers({ now: Date.parse('2027-03-14T02:30+08:00') })
  })
  afterAll(() => {
    process.env.TZ = originalZone
    vi.useRealTimers()
  })

  test.each(['2027-03-14 02:30', '2026-12-24 01:20', '2011-12-30 09:00', '1986-05-04 00:30'])('the time %s stays unchanged', (text) => {
    const moment = Date.parse(`${text.replace(' ', 'T')}+08:00`)
    expect([timeText(moment / 1000), timestampOf(text)]).toEqual([text, moment])
    expect(firmTime(text).format('YYYY-MM-DD HH:mm')).toBe(text)
  })

  test('today is the day in the firm’s time zone', () => {
    expect(firmToday()).toBe('2027-03-14')
    expect(defaultStart('2027-03-14', firmTime())).toBe('2027-03-14 03:00')
    expect(periodRange(3, firmTime())).toEqual({ start_time: '2027-03-01', end_time: '2027-03-31' })
    expect(weeksAround(firmToday())[CURRENT_WEEK]).toEqual({ monday: '2027-03-08', sunday: '2027-03-14' })
    expect([reminderRefusal('2027-03-14 02:41', firmTime()), reminderRefusal('2027-03-14 02:40', firmTime())]).toEqual([
      undefined,
      '办理时间太接近现在，不适合提醒',
    ])
    expect(projectDue('2027-03-15').text).toBe('2027-03-15（1天后到期）')
    expect(todoSections([{ htime: '2027-03-14 00:00', endtime: '' }], firmTime()).planned[0]!.weekTxt).toBe('今天')
  })

  test('days and hours are counted in the firm’s time zone', () => {
    expect(minutesBetween('2027-03-14 01:00', '2027-03-14 04:00')).toBe(180)
    expect(reminderAt('2027-03-14 04:00', '120', false)).toBe('2027-03-14 02:00')
    expect(dateLabel('2011-12-30')).toBe('12月30日 星期五')
    expect(weeksOfMonth('1986-05')[0]![0]).toBe('1986-04-27')
    expect(lunarText('2026-02-17')).toBe('春节')
    expect(sealTerm(1, '2026-03-14')).toEqual({ cf_d_date: '2027-03-14', remind_date: '2027-02-12' })
  })

  test('an event for the phone’s own calendar has the exact moment', () => {
    const item = { title: '', content: '', htime: '2027-03-14 02:30', endtime: '', remind_time: '2027-03-14 01:30:00' }
    expect(phoneEvent(item, '')).toMatchObject({ dtstart: Date.now(), inAdvance: 60 })
  })
})
