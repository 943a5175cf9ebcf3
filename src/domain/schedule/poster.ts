import type { CalendarEntry } from './entries'

/** Lengths are units of which the window is 750 wide. */
export interface PosterText {
  text: string
  x: number
  y: number
  size: number
  colour: string
  align?: 'left' | 'right'
  baseline?: 'top' | 'middle'
}
export interface PosterMark {
  done: boolean
  x: number
  y: number
  size: number
}

export const sayings: [string, string][] = [
  ['日日行，不怕千万里；', '常常做，不怕千万事。'],
  ['吾生也有涯，而知也无涯。', ''],
  ['时间有三种步伐：未来姗姗来迟，现在象箭一样飞逝，', '过去永远静止不动。'],
  ['最长的莫过于时间，因为它永远无穷尽，最短的也不莫', '过于时间，因为我们所有的计划都来不及完成。'],
  ['最好不是在夕阳西下的时候幻想什么，而要在旭日东升', '的时候即投入工作。'],
  ['盛年不重来，一日难再晨。及时当勉励，岁月不待人。', ''],
]

/** "09:30" with its half of the day; nothing for an item without a time. */
export function timeLabel(start_hi: string): string {
  if (!start_hi || start_hi === '00:00') return ''
  const half = start_hi === '12:00' ? '中午' : Number(start_hi.slice(0, 2)) < 12 ? '上午' : '下午'
  return `${half} ${start_hi}`
}

const MAX_TITLE_LENGTH = 15
const truncateTitle = (title: string) => (title.length > MAX_TITLE_LENGTH ? `${title.slice(0, MAX_TITLE_LENGTH)}...` : title)

export const POSTER_WIDTH = 1380
/** Room for five items; each further one adds to it. */
const posterHeight = (items: number) => 2040 + Math.max(0, items - 5) * 120

/** The texts and marks on the picture of a day, with their positions. */
export function dayPoster(
  date: string,
  [first, second]: [string, string],
  entries: Pick<CalendarEntry, 'title' | 'hstatus' | 'start_hi'>[],
) {
  const white = { x: 80, colour: '#fff' }
  const banner: PosterText[] = [
    { ...white, text: date, y: 440, size: 88 },
    { ...white, text: first, y: 560, size: 48 },
    { ...white, text: second, y: 640, size: 48 },
  ]
  const lines = entries.flatMap(({ title, start_hi }, at): PosterText[] => [
    { text: truncateTitle(title), x: 120, y: 840 + 116 * at, size: 60, colour: '#333', baseline: 'middle' },
    { text: timeLabel(start_hi), x: 1330, y: 840 + 116 * at, size: 48, colour: '#999', align: 'right', baseline: 'middle' },
  ])
  return {
    height: posterHeight(entries.length),
    texts: [...banner, ...lines].filter(({ text }) => text),
    marks: entries.map(({ hstatus }, at): PosterMark => ({ done: hstatus === 1, x: 40, y: 820 + 116 * at, size: 40 })),
  }
}
