import { dateIn, firstClause, isUnit, labelsOf, nameIn, pickFieldValues, valuesBehind } from './labels.ts'

/** Labels of a client's fields in documents, the most reliable first. */
const clientLabels: Record<string, string[]> = {
  c_num: ['客户编号'],
  name: ['客户名称', '客户姓名', '单位名称', '公司名称', '企业名称', '名称', '姓名'],
  legal_per: ['法定代表人', '法人代表', '负责人', '经营者'],
  address: ['单位地址', '注册地址', '住所地', '住所', '住址', '通讯地址', '联系地址', '地址'],
  contact: ['联系电话', '电话号码', '电话', '手机号码', '手机号', '手机', '联系方式'],
  card_num: ['统一社会信用代码', '证件号码', '公民身份号码', '身份证号码', '身份证号'],
  nation: ['民族'],
  sex: ['性别'],
  description: ['备注', '经营范围'],
}
/** What the text about a company says of a person's number is about its head. */
const companyLabels = { ...clientLabels, card_num: ['统一社会信用代码', '证件号码'] }
const contactLabels: Record<string, string[]> = {
  mobile: clientLabels.contact!,
  email: ['电子邮箱', '邮箱', '电子邮件'],
  address: ['办公地址', '通讯地址', '联系地址', '地址'],
  remark: ['备注'],
  sex: ['性别'],
}
const periodLabels = {
  c_start_time: ['合同起始时间', '合同起始日期', '起始日期'],
  c_end_time: ['合同结束时间', '合同终止日期', '终止日期'],
}
const termStart = '(?<!(?:营业|经营)期限[\\s:：]{0,3})[自从]|(?:合同|协议|服务|顾问|委托|代理|聘[用请])(?:有效)?期[限间]?[为是\\s:：]{0,3}'
const termDate = '\\s*(\\d{4}\\s*[年./-][\\d\\s月./-]{2,9})'
/** "自2026年3月1日起至2027年2月28日止" */
const contractTerm = new RegExp(`(?:${termStart})${termDate}日?\\s*起?[\\s，,]*[至到—~-]+${termDate}`)

const splitWords = (text: string) => text.trim().split(/\s+/)
const clientWords = splitWords('委托人 委托方 委托单位 聘请人 聘请方 聘请单位 聘用方')
const firmWords = splitWords(`
  受托人 受托方 受托单位 受委托人 受委托方 受聘人 受聘方 受聘单位 应聘人 应聘方 承办律师 指派律师 经办律师 代理律师`)
const OPPONENT = '对方当事人'
const partyWords = ['甲方', '乙方', '丙方', ...clientWords, ...firmWords, OPPONENT]
const contactWords = splitWords('联系人及联系电话 联系人及联系方式 联系人及电话 联系人姓名 联系人 联络人')
/** Labels of no field: they only mark the end of the value before them. */
const otherLabels = splitWords(`
  合同名称 项目名称 账户名称 开户名称 户名 开户银行 开户行 账号 职务 传真 邮编 邮政编码 日期 签订日期 签订地点
  类型 注册资本 成立日期 营业期限 登记机关 出生日期`)

const contactOnlyLabels = new Set([
  ...contactWords,
  ...[contactLabels.mobile!, contactLabels.email!, contactLabels.remark!, contactLabels.sex!].flat(),
])

const allLabels = [...new Set([...partyWords, ...contactWords, ...labelsOf(clientLabels), ...labelsOf(contactLabels), ...otherLabels])]
const labelPattern = `(${allLabels.sort((a, b) => b.length - a.length).join('|')})[\\d一二三四]?[）)]?( ?[（(][^（）()\n]{0,50}[）)])?`
/** With a colon a label may end longer words: "甲方指定联系人："; without one it stands alone or before a number: "，电话13900001111". */
const markPattern = new RegExp(
  `${labelPattern}(?: ?[:：]|(?<=联系人|电话|邮箱|地址)为|(?=[ \n]|$)|(?<=[号码话机真])(?=\\d))|(?<=^|\n)(?:第[\\d一二三四五六七八九十]{1,3}条|鉴于|[一二三四五六七八九十]{1,3}、)`,
  'g',
)

interface Fact {
  /** Undefined for the beginning of a clause. */
  word?: string
  /** `word` with the text around it, such as "甲方联系人：". */
  label: string
  value: string
}
const MAX_VALUE_LENGTH = 500
/** "甲方指定李华（电话：13900001111）为联系人" */
const appointedContact = /指定 ?(?=\p{Script=Han}{2,4} ?(?:[（(][^（）()\n]{0,60}[）)])? ?[为作担][^，。；\n]{0,10}联系人)/gu

/** All labelled values in a document, each up to the next label. */
function factsIn(text: string): Fact[] {
  const marks = [...text.matchAll(markPattern)]
    .filter(({ 0: mark, 1: word, index }) => !word || /[:：为]$/.test(mark) || /^[\s，,；;]?$/.test(text.charAt(index - 1)))
    .map(({ 0: mark, 1: word, index }) => {
      // Begins at the end and looks back: a search from the first letter would start again at each.
      const words = /$(?<=([:：]?[^\s，,。；;、:：（(]*))/.exec(text.slice(Math.max(0, index - 40), index))![1]!
      // Behind a colon stands the former label's value: "性别：男民族：汉族".
      const before = word && !/^[:：]/.test(words) ? words.slice(-10) : ''
      return { word, label: before + mark, start: index - before.length, end: index + mark.length }
    })
  return marks.map(({ word, label, end }, at) => {
    const value = text.slice(end, Math.min(marks[at + 1]?.start ?? text.length, end + MAX_VALUE_LENGTH))
    return { word, label, value: value.trimStart().split('\n', 1)[0]! }
  })
}

const includesAny = (text: string, words: string[]) => words.some((word) => text.includes(word))
const isPartyFact = ({ word }: Fact) => partyWords.includes(word!)
const isContactFact = ({ word }: Fact) => contactWords.includes(word!)

/** "海月服饰有限公司（以下简称甲方）因…一案，委托明澄律师事务所（以下简称乙方）" */
const partyIntroduction = /[（(][^（）()\n]{0,6}称[^（）()\n]{0,3}[甲乙]方/g
const introducedClientIn = (text: string) =>
  [...text.matchAll(partyIntroduction)]
    .map(({ index }) => /[^\s，,。；;：:]*$/.exec(text.slice(Math.max(0, index - 40), index))![0].replace(/^(?:委托|聘请)[人方]/, ''))
    .find((name) => name && !name.includes('律师事务所'))

/** Facts about one side of a contract. If no client is named as a party, all facts are the client's, except those of an opponent. */
function factsOf(requestedSide: 'client' | 'opponent', text: string): Fact[] {
  const facts = factsIn(text.replace(appointedContact, '联系人：'))
  const isFirm = ({ label, value }: Fact) =>
    includesAny(label, firmWords) || (!includesAny(label, clientWords) && value.includes('律师事务所'))
  const client = facts.some((fact) => fact.label.includes('甲方') && isPartyFact(fact) && isFirm(fact)) ? '乙方' : '甲方'
  const sideOf = (label: string) => {
    if (label.includes(OPPONENT)) return 'opponent'
    if (includesAny(label, firmWords)) return 'firm'
    if (includesAny(label, clientWords) || label.includes(client)) return 'client'
    return /[甲乙丙]方/.test(label) ? 'firm' : undefined
  }
  const isNamed = facts.some((fact) => isPartyFact(fact) && sideOf(fact.label) === 'client') || !!introducedClientIn(text)
  const defaultSide = isNamed ? undefined : 'client'
  let side: ReturnType<typeof sideOf> = defaultSide
  return facts.filter(({ word, label }) => {
    side = word ? (sideOf(label) ?? side) : defaultSide
    return word && side === requestedSide
  })
}

/**
 * The first value of each label counts: contracts name their parties again above the signatures. Remarks and the scope of a business keep all
 * their clauses.
 */
const toValuesByLabel = (facts: Fact[]) =>
  new Map(
    facts
      .map(({ word, value }) => [word!, clientLabels.description!.includes(word!) ? value.trim() : firstClause(value)] as const)
      .filter(([, value]) => value)
      .reverse(),
  )

/** A person is described without labels: "林晓峰，男，汉族，住杭州市西湖区文三路1号". */
function unlabelledValuesIn(text: string): Record<string, string> {
  const sex = /[，,\s](男|女)(?=[，,。；;\s]|$)/.exec(text)?.[1]
  const nation = /[，,\s](\p{Script=Han}{1,5}族)(?=[，,。；;\s]|$)/u.exec(text)?.[1]
  const address = /[，,\s]现?住(?![所址])[在于]?([^，,。；;\n]{4,})/.exec(text)?.[1]
  return { ...(sex && { sex }), ...(nation && { nation }), ...(address && { address }) }
}

const MAX_CONTACTS = 100
/** Separates the client's own facts from those of its contacts. A contact's facts follow the contact's name. */
function groupFacts(facts: Fact[]) {
  const clientFacts: Fact[] = []
  const contacts = new Map<string, Fact[]>()
  let group = clientFacts
  for (const fact of facts) {
    const name = isContactFact(fact) && firstClause(fact.value).split(/[\s、（(\d]|[为作担][^，。；\n]{0,10}联系人/, 1)[0]!
    if (isPartyFact(fact)) group = clientFacts
    if (name && (contacts.has(name) || contacts.size < MAX_CONTACTS)) contacts.set(name, (group = contacts.get(name) ?? []))
    group.push(fact)
    // Facts such as an address may also be the client's. A contact's telephone number is not.
    if (group !== clientFacts && !contactOnlyLabels.has(fact.word!)) clientFacts.push(fact)
  }
  return { clientFacts, contacts }
}

/** The values of a client's fields for a company or a person, from what is told of it. */
const toClientValues = (name: string, facts: Fact[]) => ({
  ...(name && !isUnit(name) && unlabelledValuesIn(facts.map(({ value }) => value).join('，'))),
  ...pickFieldValues(isUnit(name) ? companyLabels : clientLabels, toValuesByLabel(facts)),
})

function toContact(name: string, facts: Fact[]): Record<string, string> {
  const mobile = /1\d{10}|0\d{2,3}-\d{7,8}/.exec(facts[0]!.value)?.[0]
  return { name, ...(mobile && { mobile }), ...pickFieldValues(contactLabels, toValuesByLabel(facts)) }
}

export const opponentIn = (text: string, name: string): Record<string, string> => toClientValues(name, factsOf('opponent', text))

/** A company or a person with its contacts, as a contract or a register tells of them. */
export function clientIn(text: string) {
  const { clientFacts, contacts } = groupFacts(factsOf('client', text))
  const heading = clientFacts.find((fact) => isPartyFact(fact) && nameIn(fact.value))
  const name = nameIn(heading?.value ?? pickFieldValues(clientLabels, toValuesByLabel(clientFacts)).name ?? introducedClientIn(text) ?? '')
  const [, c_start_time, c_end_time] = contractTerm.exec(text) ?? []
  const days = Object.entries({ c_start_time, c_end_time, ...pickFieldValues(periodLabels, valuesBehind(labelsOf(periodLabels), text)) })
    .map(([key, value]) => [key, dateIn(value)])
    .filter(([, value]) => value)
  const client: Record<string, string> = {
    ...toClientValues(name, clientFacts),
    ...Object.fromEntries(days),
    ...(name && { name, mark: isUnit(name) ? '单位' : '个人' }),
  }
  return { client, contacts: [...contacts].map(([name, facts]) => toContact(name, facts)) }
}
