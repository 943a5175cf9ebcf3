// The text of a page in the order in which people read it.

/** How many Latin letters take as much room. Tesseract reads "，" as ",", but in "10,000" it is narrow. */
const widthOf = (text) => text.replace(/[^ -~]|[:;()]|,(?!\d{3})/g, '  ').length

/** The cells in Tesseract's table of words: text that stands together, such as a label, or one line in a column. */
function cellsIn(table) {
  const cells = []
  let line
  let last
  for (const row of table.split('\n')) {
    const [level, , , , , , left, top, width, height, , word] = row.split('\t')
    if (level === '4') {
      line = { top: Number(top), bottom: Number(top) + Number(height) }
      last = undefined
    }
    if (level !== '5' || !word.trim()) continue
    const size = line.bottom - line.top
    // Tesseract's own blanks mean nothing between Chinese characters: only the distance counts. Brackets bring some of their own.
    const blank = /[)）]$/.test(last?.text) || /^[（(《〈]/.test(word) ? 1.5 : 0.8
    // The box of a word often ends within its last character.
    const right = Number(left) + Math.max(width, 0.5 * size * widthOf(word))
    if (last && left - last.right < blank * size) {
      last.text += (/\w$/.test(last.text) && /^\w/.test(word) ? ' ' : '') + word
      last.right = right
    } else cells.push((last = { ...line, left: Number(left), right, text: word }))
  }
  return cells
}

/** The cells from top to bottom in rows, each from left to right. */
function rowsOf(cells) {
  const rows = []
  for (const cell of cells.sort((a, b) => a.top + a.bottom - b.top - b.bottom)) {
    const row = rows.at(-1)
    if (row && (cell.top + cell.bottom) / 2 < row[0].bottom) row.push(cell)
    else rows.push([cell])
  }
  return rows.map((row) => row.sort((a, b) => a.left - b.left))
}

/** The text of a picture from Tesseract's table of its words. */
export function textInPicture(table) {
  /** Values behind a label. One that is too long for its column goes on below its own beginning, beside other lines. */
  const values = []
  const rows = rowsOf(cellsIn(table)).map((row) =>
    row.filter((cell, at) => {
      const height = cell.bottom - cell.top
      const distance = at ? cell.left - row[at - 1].right : Number.POSITIVE_INFINITY
      if (distance < 5 * height) {
        for (const value of values) if (value.end === row[at - 1] && distance < 2 * height) value.end = cell
        return values.push({ left: cell.left, end: cell })
      }
      const value = values.find(({ left, end }) => Math.abs(left - cell.left) < height && Math.abs(end.bottom - cell.top) < height)
      if (value) Object.assign(value.end, { text: value.end.text + cell.text, bottom: cell.bottom })
      return !value
    }),
  )
  const lines = rows.filter((row) => row.length).map((row) => row.map(({ text }) => text).join(' '))
  return correctText(lines.join('\n'))
}

/** An identity card, whose labels are small and often misread: name, sex and people, day of birth, address, number. */
const card = /^(?:.* )?(\S+)\n.*?\S ?民 ?族 ?(\S+)\n.*日\n(?:\S{1,4} ){0,2}(\S+(?:\n\S+)?)\n\D*(\d{6}(\d{4})(\d\d)(\d\d)\d\d(\d)[\dXx])/m
/** The number tells the day of birth, and with its last digit but one the sex. */
const cardText = (_, name, people, address, number, year, month, day, sex) => `姓名 ${name}
性别 ${sex % 2 ? '男' : '女'} 民族 ${people}
出生 ${year}年${month}月${day}日
住址 ${address.replace('\n', '')}
公民身份号码 ${number}`

/** A company's number has 18 signs, never "O", "I" or "V". Tesseract also reads "E" beside "F". */
const companyNumber = (number) => number.replaceAll('O', '0').replace(number.length > 18 ? /[IV]|E(?=F)|(?<=F)E/ : '', '')

/** Puts right what Tesseract often takes for something else: wide blanks, brackets, and signs beside labels and numbers. */
const correctText = (text) =>
  text
    .replace(/(“[^“”\n]*”)| *[“”] */g, (_, quoted) => quoted ?? ' ')
    .replace(/[〈《(]([^〈《()》〉\n]*)[)）〉]/g, '（$1）')
    .replace(/ (?=[、，。；])/g, '')
    .replace(/(?<=[年月])[\]|](?=[月日目])/g, '1')
    .replace(/(?<=月\d+)目/g, '日')
    .replace(/(?<=\p{Script=Han})大(?= ?[:：])/gu, '人')
    .replace(/统.{0,2}社会信.{0,2}代码/g, '统一社会信用代码')
    .replace(/(?<!\w)9\d{7}[\dA-Z]{10,11}(?!\w)/g, companyNumber)
    // Tesseract at times leaves out the first character of a line.
    .replace(/^告(?= ?[:：])/m, /^原告/m.test(text) ? '被告' : '原告')
    .replace(/(?<!\S)\S ?所 /g, '住所 ')
    .replace(/(?<!\S)法定代表人(?!身份)(?=\p{Script=Han}{2,4}(?!\S))/gu, '法定代表人 ')
    .replace(/^(\p{Script=Han}{2,8})[;；]/gmu, '$1：')
    // Only two provinces end like this, and only a building stands between these numbers.
    .replace(/[^浙龙\s]江省/g, '浙江省')
    .replace(/(?<=号\d+)[^\d栋楼座](?=\d+(?:室|单元))/g, '幢')
    .replace(card, cardText)

/**
 * "甲方：", "住所 ", "一、", "第二条": no such line goes on with the former. In an address ("东路 568 弄") or a sentence a blank only fills the
 * column or stands beside digits.
 */
const paragraphStart =
  /^\s*(?:[^\s,，。；]{1,12}(?:（[^）]*）)?[:：]|\p{Script=Han}{2,8} (?!\d+ ?[号弄]|.*[,，。；])|[\d一二三四五六七八九十]+[、.．]|第\S{1,3}条)/u

/** A label that goes on in the next line, where its end looks like a label of its own. */
const brokenLabel = new RegExp(
  ['统一社会信用代码', '法定代表人', '公民身份号码', '身份证号码', '身份证号', '联系电话', '住所地']
    .map((label) => [...label].join('\n?'))
    .join('|'),
  'g',
)

/** A justified line that is far too short for its column gets blanks between all its signs: "路 18 号 ， 统 一 社 会 信 用 代 码". */
const withoutFilling = (line) => (/(?:[^ -~] ){6}/.test(line) ? line.replace(/(?<=[^ -~]) | (?=[^ -~])/g, '') : line)

/** Joins the lines of each paragraph: those that reach the margin go on in the next line. */
export function joinLines(text) {
  // PDF files often name the radical "⽅" instead of the character "方".
  const filledLines = text.replace(/[\u2e80-\u2fdf]/g, (radical) => radical.normalize('NFKC')).split(/\r?\n/)
  const lines = filledLines.map(withoutFilling)
  // Short lines and those with blanks stand in a form or a table. A single long one tells no margin: Tesseract at times takes two for one.
  const longLines = lines
    .filter((line) => !/[^ -~] [^ -~]/.test(line))
    .map(widthOf)
    .filter((width) => width > 45)
    .sort((a, b) => a - b)
  const margin = longLines.length > 1 ? longLines[longLines.length >> 1] - 7 : Number.POSITIVE_INFINITY
  const goesOn = (line, next) =>
    /^\d+[号幢栋室]/.test(next) ||
    /[代号]码\n\d{6}/.test(`${line}\n${next}`) ||
    (widthOf(line) > margin && !/[。；;:：]\s*$/.test(line) && !paragraphStart.test(next))
  const between = (at) => (goesOn(filledLines[at], lines[at + 1]) ? (/[a-z,]$/i.test(lines[at]) ? ' ' : '') : '\n')
  return lines.reduce((text, line, at) => text + between(at - 1) + line).replace(brokenLabel, (label) => label.replace('\n', ''))
}
