import { amountsIn } from '../matters/reading/amounts.ts'
import { caseNumberPattern, courtPattern, partiesIn } from '../matters/reading/formFill.ts'
import { normaliseText } from '../matters/reading/labels.ts'

const roles = `
  原告 被告 第三人 上诉人 被上诉人 申请人 被申请人 再审申请人 申请执行人 被执行人 原审原告 原审被告 反诉原告 反诉被告 委托人 受托人
  甲方 乙方 丙方 出租人 承租人 出借人 借款人 买受人 出卖人 犯罪嫌疑人 被告人 被害人`
  .trim()
  .split(/\s+/)

const datePattern = /(?<!\d)((?:19|20)\d\d)\s?[年./-]\s?(\d{1,2})\s?[月./-]\s?(\d{1,2})(?!\d)/g
/** Birthdays of the parties are not listed among the dates of a case. */
const isBirthday = (text: string, { 0: date, index }: RegExpExecArray) =>
  /(?:出生|生日|生于).{0,5}$/.test(text.slice(Math.max(0, index - 10), index)) ||
  /^ ?日? ?(?:出生|生(?=[，,。；;）)\s]|$))/.test(text.slice(index + date.length, index + date.length + 6))

/** Removes the words of the sentence before a court's name, as in "诉至杭州市西湖区人民法院". */
const withoutSentence = (name: string) => name.replace(/^.*[致至向由经服在于](?=.{2,}[省市区县州旗盟])/, '')

const twoDigits = (text: string) => text.padStart(2, '0')
const findAll = (pattern: RegExp, text: string) => [...text.matchAll(new RegExp(pattern, 'gu'))]

/** Facts of a case in a document, without duplicates and in the order of the text. */
export function factsIn(document: string): Record<string, string[]> {
  const text = normaliseText(document)
  const facts = {
    案号: findAll(caseNumberPattern, text).map(([number]) => number.replace(/\s/g, '')),
    法院: findAll(courtPattern, text).map(([, name]) => withoutSentence(name!)),
    当事人: partiesIn(text, roles).map(({ c_type, name }) => `${c_type}${name}`),
    日期: [...text.matchAll(datePattern)]
      .filter((date) => !isBirthday(text, date))
      .map(([, year, month, day]) => `${year}-${twoDigits(month!)}-${twoDigits(day!)}`),
    金额: amountsIn(text),
  }
  return Object.fromEntries(Object.entries(facts).map(([name, found]) => [name, [...new Set(found)]]))
}
