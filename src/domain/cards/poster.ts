import type { PosterText } from '@/domain/schedule/poster'
import type { Dayjs } from '@/domain/time/clock'
import type { BusinessCard } from './cards'

/** Lengths are units of which the window is 750 wide. */
export const POSTER = { width: 1200, height: 2070 }
/** The white panel ends here; no text runs over it. */
const RIGHT_EDGE = 1120

type MeasureText = (text: string, size: number) => number

/** Shrinks a text until it fits into `maxWidth`, to 55 % of its size at most; then it is cut. */
function fitText(text: string, size: number, maxWidth: number, measure: MeasureText) {
  const fittedSize = Math.max(size * 0.55, Math.min(size, (size * maxWidth) / (measure(text, size) || 1)))
  if (measure(text, fittedSize) <= maxWidth + 1) return { text, size: fittedSize }
  const letters = [...text]
  while (letters.length && measure(`${letters.join('')}…`, fittedSize) > maxWidth) letters.pop()
  return { text: `${letters.join('')}…`, size: fittedSize }
}

const months = 'January February March April May June July August September October November December'.split(' ')
const weekdays = 'Sunday Monday Tuesday Wednesday Thursday Friday Saturday'.split(' ')

const TAG_FRAME = { left: 175, rows: [1412, 1500], height: 60 }
/** Places the tags side by side in two rows. Tags that do not fit are left out. */
function placeTags(names: string[], measure: MeasureText) {
  let [row, x] = [0, TAG_FRAME.left]
  return names.flatMap((name) => {
    const { text, size } = fitText(name, 40, RIGHT_EDGE - TAG_FRAME.left - 40, measure)
    const width = measure(text, size) + 40
    if (x > TAG_FRAME.left && x + width > RIGHT_EDGE) [row, x] = [row + 1, TAG_FRAME.left]
    const y = TAG_FRAME.rows[row]
    if (y === undefined) return []
    const frame = { text, size, x, y, width, height: TAG_FRAME.height }
    x += width + 20
    return [frame]
  })
}

/** The texts and tags on the picture of a card, with their positions. */
export function cardPoster(card: Omit<BusinessCard, 'tags'>, tags: string[], today: Dayjs, sayingLines: string[], measure: MeasureText) {
  function placeText(x: number, y: number, size: number, colour: string, content: string, maxWidth = RIGHT_EDGE - x): PosterText {
    const fittedText = fitText(content, size, maxWidth, measure)
    // A shrunk text stays in the middle of its line.
    return { ...fittedText, x, y: y + (size - fittedText.size) / 2, colour }
  }
  const day = placeText(80, 500, 140, '#fff', String(today.date()))
  const monthX = Math.max(235, 80 + measure(day.text, day.size) + 20)
  // Beside a long name there is no room: the job, or "小程序码", gets its own line.
  const isJobBesideName = 320 + measure(card.name, 72) + measure(card.job, 40) <= RIGHT_EDGE
  const ownerText = `${card.name}专属`
  const isCodeBesideOwner = 490 + measure(ownerText, 48) + measure('小程序码', 48) <= RIGHT_EDGE
  const texts = [
    day,
    placeText(monthX, 520, 60, '#fff', months[today.month()]!),
    placeText(monthX, 595, 40, '#fff', weekdays[today.day()]!),
    ...sayingLines.map((line, at) => placeText(80, [680, 745, 805][at]!, 44, '#FEFEFE', line)),
    placeText(284, isJobBesideName ? 935 : 915, 72, '#2A2B30', card.name),
    isJobBesideName ? placeText(320 + measure(card.name, 72), 970, 40, '#ECB86C', card.job) : placeText(284, 997, 40, '#ECB86C', card.job),
    placeText(284, isJobBesideName ? 1050 : 1056, 44, '#666', card.firm_name),
    placeText(160, 1174, 44, '#3ABE66', card.telphone, 470),
    placeText(725, 1174, 44, '#3ABE66', card.mobile),
    placeText(160, 1250, 44, '#666', card.email),
    placeText(160, 1326, 44, '#666', card.address),
    placeText(480, isCodeBesideOwner ? 1750 : 1685, 48, '#ECB86C', ownerText),
    placeText(isCodeBesideOwner ? 490 + measure(ownerText, 48) : 480, 1750, 48, '#4C4D53', '小程序码'),
    placeText(480, 1830, 48, '#4C4D53', '长按识别保存名片至通讯录'),
    placeText(480, 1950, 40, '#BABABA', '名片由【Morvane】小程序生成'),
  ]
  return { texts: texts.filter((it) => it.text), tags: placeTags(tags, measure) }
}

/** Broken into lines in advance. */
export const sayings: string[][] = [
  ['法不阿贵，绳不挠曲。'],
  ['徒善不足以为政，徒法不能以自行。'],
  ['天下之事，不难于立法，', '而难于法之必行。'],
  ['不以规矩，不能成方圆。'],
  ['奉法者强则国强，奉法者弱则国弱。'],
  ['言必信，行必果。'],
  ['凡事预则立，不预则废。'],
  ['受人之托，忠人之事。'],
  ['博学之，审问之，慎思之，', '明辨之，笃行之。'],
  ['合抱之木，生于毫末；', '九层之台，起于累土。'],
  ['千里之行，始于足下。'],
  ['工欲善其事，必先利其器。'],
  ['君子坦荡荡，小人长戚戚。'],
  ['知之为知之，不知为不知，', '是知也。'],
  ['业精于勤，荒于嬉；', '行成于思，毁于随。'],
  ['兼听则明，偏信则暗。'],
  ['把复杂的事说清楚，', '是给当事人的第一份交代。'],
  ['证据会说话，', '我们让它说得明白。'],
  ['期限写在日历上，', '责任放在心上。'],
  ['一页一页地读，', '一步一步地走。'],
  ['合同里多想一步，', '法庭上少走一程。'],
  ['先听完，再回答；', '先核实，再下结论。'],
  ['每个案件背后，', '都是一个人的生活。'],
  ['今天整理好的卷宗，', '是明天开庭的底气。'],
  ['守住程序，', '才守得住结果；', '守住细节，才守得住程序。'],
  ['问题早一天说出来，', '办法就多一个，', '路也就宽一分。'],
]
