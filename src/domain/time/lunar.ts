import { Solar } from 'lunar-typescript'

/** The text of the traditional calendar for a day: its festival, the month that begins with it, or its own name. */
export function lunarText(day: string): string {
  const solar = Solar.fromYmd(Number(day.slice(0, 4)), Number(day.slice(5, 7)), Number(day.slice(8)))
  const lunar = solar.getLunar()
  const name = lunar.getDay() === 1 ? `${lunar.getMonthInChinese()}月` : lunar.getDayInChinese()
  return lunar.getFestivals()[0] ?? solar.getFestivals()[0] ?? name
}
