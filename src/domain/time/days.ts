const DAY_LENGTH = 86_400_000

/** From one "YYYY-MM-DD" to another, counted in UTC: there no day is shortened or stretched by summer time. */
export const daysBetween = (from: string, to: string): number => (Date.parse(to) - Date.parse(from)) / DAY_LENGTH

export const addDays = (day: string, days: number): string => new Date(Date.parse(day) + days * DAY_LENGTH).toISOString().slice(0, 10)

/** A number of days, also told in months of 30 days and in weeks. */
export const toDurationTexts = (days: number): string[] => [
  `${days}天`,
  `${Math.floor(days / 30)}月-${days % 30}天`,
  `${Math.floor(days / 7)}周${days % 7}天`,
]

/** "2024-03-05" as "2024年03月05日". */
export const toChineseDate = (day: string): string => `${day.replace('-', '年').replace('-', '月')}日`
