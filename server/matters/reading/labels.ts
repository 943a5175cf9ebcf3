import { NUMERALS, numberOf } from './numerals.ts'

const MAX_LABEL_LENGTH = 40
const MAX_VALUE_LENGTH = 500

/** Words stretched with blanks to fill a column: "乙　　方", "联 系 人". */
const stretchedWord = /(?<![^ \n:：])\p{Script=Han}(?: \p{Script=Han})+(?![^ \n:：（(])/gu
/** A label in a table, with a number in the next column: "应到时间 2027年1月14日". */
const tableLabel = /^(\p{Script=Han}{2,8}) (?=\d)/gmu
/** "（2026）浙 0106 民初 1234 号": PDF files have blanks around digits. */
const caseNumber = /[（(] ?\d{4} ?[）)][\p{L}\d ]{1,40}?号/gu
/** "身份证号码（统一社会信用代码）：9133…": in forms for people and companies the number tells whose it is. */
const companyNumberLabel = /(?:公民身份|身份证)号码?(?:[（(]统一社会信用代码[）)])?(?=[:： ]{0,2}9\d{7})/g
const writtenDay = new RegExp(`([${NUMERALS}]{4}) ?年 ?([${NUMERALS}]{1,3}) ?月 ?([${NUMERALS}]{1,3}) ?日`, 'g')

/**
 * Prepares a document for the patterns: single blanks and line ends, no blanks within stretched words, no underscores around words that are
 * filled in, colons behind the labels of numbers in tables, and dates such as "二〇二六年三月五日" in digits.
 */
export const normaliseText = (document: string) =>
  document
    .replace(/(?<=\p{Script=Han})[_＿]+(?=\p{Script=Han})/gu, '')
    .replace(/(?:\s|[_＿]{2,})+/g, (blanks) => (/[\n\r\u2028\u2029]/.test(blanks) ? '\n' : ' '))
    .replace(stretchedWord, (signs) => signs.replaceAll(' ', ''))
    .replace(tableLabel, '$1：')
    .replace(caseNumber, (number) => number.replaceAll(' ', ''))
    .replace(/姓名 ?[/／、或] ?名称/g, '名称')
    .replace(companyNumberLabel, '统一社会信用代码')
    .replace(writtenDay, (_, year: string, month: string, date: string) => `${numberOf(year)}年${numberOf(month)}月${numberOf(date)}日`)

/** The value that begins at this position, up to the end of its clause or to a further label on its line: "李明 职务：经理". */
export const valueAt = (text: string, at: number) =>
  /^\s*([^\n，。；;]+?)(?=\s*(?:[\n，。；;]|$)| [^\s\d,，。；;:：]{1,12}[:：])/.exec(text.slice(at, at + MAX_VALUE_LENGTH))?.[1]

/** The first value behind each label: "案由：买卖合同纠纷". The text is read once, however many labels are looked for. */
export function valuesBehind(labels: Iterable<string>, text: string): Map<string, string> {
  const missingLabels = new Set(labels)
  const maxLength = Math.max(...[...missingLabels].map(({ length }) => length))
  const values = new Map<string, string>()
  let start = 0
  for (const { index } of text.matchAll(/[:：]/g)) {
    // A bracket before the colon is not part of the label: "甲方（委托人）：" counts as "甲方".
    const words = text
      .slice(Math.max(start, index - MAX_LABEL_LENGTH), index)
      .trimEnd()
      .replace(/[（(][^（(]*[）)]$/, '')
    start = index + 1
    // A label may end longer words: "本案案由".
    for (let at = Math.max(0, words.length - maxLength); at < words.length; at++) {
      const label = words.slice(at)
      const value = missingLabels.has(label) && valueAt(text, start)
      if (value && missingLabels.delete(label)) values.set(label, value)
    }
  }
  return values
}

/** A value up to the next clause or label, without the end of a bracket that was opened before it. */
export const firstClause = (value: string) =>
  value
    .split(/[，,。；;]| (?=[^\s,，。；;:：]{1,12}[:：])/, 1)[0]!
    .replace(/^([^（(]*)[）)].*$/, '$1')
    .trim()
/** "海月（杭州）服饰有限公司", without the "（以下简称“甲方”）" behind it. */
export const nameIn = (value: string) => /^(?:[^\s（(]|[（(][^（）()]{1,10}[）)](?=\p{Script=Han}))*/u.exec(firstClause(value))![0]

export const dateIn = (text: string | undefined) => {
  const found = /(\d{4})\s*[年./-]\s*(\d{1,2})\s*[月./-]\s*(\d{1,2})/.exec(text ?? '')
  return found && `${found[1]}-${found[2]!.padStart(2, '0')}-${found[3]!.padStart(2, '0')}`
}
export const isUnit = (name: string) =>
  /公司|律所|事务所|局|院|厂|中心|协会|银行|委员会|办事处|企业|(?:集团|政府|学校|大学|基金会|合作社|工作室|经营部|商行|店)$/.test(name)

/** All labels of these fields. `fields` has the labels of each key, the most reliable first. */
export const labelsOf = (fields: Record<string, string[]>) => Object.values(fields).flat()
/** Values by field key, each from the field's first label that the document has. */
export const pickFieldValues = (fields: Record<string, string[]>, valuesByLabel: Map<string, string>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(fields).flatMap(([key, labels]) => {
      const label = labels.find((it) => valuesByLabel.has(it))
      return label ? [[key, valuesByLabel.get(label)!]] : []
    }),
  )
