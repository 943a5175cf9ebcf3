import { Solar } from 'lunar-typescript'

/** What the traditional calendar says of a day: its festival, the month that begins with it, or its own name. */
export function lunarText(day: string): string {
  const solar = Solar.fromDate(new Date(`${day}T12:00`))
  const lunar = solar.getLunar()
  const name = lunar.getDay() === 1 ? `${lunar.getMonthInChinese()}月` : lunar.getDayInChinese()
  return lunar.getFestivals()[0] ?? solar.getFestivals()[0] ?? name
}
