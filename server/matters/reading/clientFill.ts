import { clause, day, isUnit, labelsOf, nameIn, told, valuesBehind } from './labels.ts'

/** Labels of a client's fields in documents, the most reliable first. */
const ofClient: Record<string, string[]> = {
  c_num: ['客户编号'],
  name: ['客户名称', '单位名称', '公司名称', '企业名称', '名称', '姓名'],
  legal_per: ['法定代表人', '法人代表', '负责人', '经营者'],
  address: ['单位地址', '注册地址', '住所地', '住所', '住址', '通讯地址', '联系地址', '地址'],
  contact: ['联系电话', '电话号码', '电话', '手机号码', '手机号', '手机', '联系方式'],
  card_num: ['统一社会信用代码', '证件号码', '公民身份号码', '身份证号码', '身份证号'],
  nation: ['民族'],
  sex: ['性别'],
  description: ['备注', '经营范围'],
}
const ofContact: Record<string, string[]> = {
  mobile: ofClient.contact!,
  email: ['电子邮箱', '邮箱', '电子邮件'],
  address: ['办公地址', '通讯地址', '联系地址', '地址'],
  remark: ['备注'],
  sex: ['性别'],
}
const periods = { c_start_time: ['合同起始时间', '合同起始日期', '起始日期'], c_end_time: ['合同结束时间', '合同终止日期', '终止日期'] }
const from = '(?<!(?:营业|经营)期限[\\s:：]{0,3})[自从]|(?:合同|协议|服务|顾问|委托|代理|聘[用请])(?:有效)?期[限间]?[为是\\s:：]{0,3}'
const date = '\\s*(\\d{4}\\s*[年./-][\\d\\s月./-]{2,9})'
/** "自2026年3月1日起至2027年2月28日止" */
const term = new RegExp(`(?:${from})${date}日?\\s*起?[\\s，,]*[至到—~-]+${date}`)

const wordsOf = (text: string) => text.trim().split(/\s+/)
const clients = wordsOf('委托人 委托方 委托单位 聘请人 聘请方 聘请单位 聘用方')
const firms = wordsOf(`
  受托人 受托方 受托单位 受委托人 受委托方 受聘人 受聘方 受聘单位 应聘人 应聘方 承办律师 指派律师 经办律师 代理律师`)
const opponent = '对方当事人'
const sides = ['甲方', '乙方', '丙方', ...clients, ...firms, opponent]
const callers = wordsOf('联系人及联系电话 联系人及联系方式 联系人及电话 联系人姓名 联系人 联络人')
/** Labels of no field: they only mark the end of the value before them. */
const others = wordsOf(`
  合同名称 项目名称 账户名称 开户名称 户名 开户银行 开户行 账号 职务 传真 邮编 邮政编码 日期 签订日期 签订地点
  类型 注册资本 成立日期 营业期限 登记机关 出生日期`)

const ofContactAlone = new Set([...callers, ...[ofContact.mobile!, ofContact.email!, ofContact.remark!, ofContact.sex!].flat()])

const words = [...new Set([...sides, ...callers, ...labelsOf(ofClient), ...labelsOf(ofContact), ...others])]
const label = `(${words.sort((a, b) => b.length - a.length).join('|')})[）)]?( ?[（(][^（）()\n]{0,50}[）)])?`
/** With a colon a label may end longer words: "甲方指定联系人："; without one it stands alone or before a number: "，电话13900001111". */
const marks = new RegExp(
  `${label}(?: ?[:：]|(?<=联系人|电话|邮箱|地址)为|(?=[ \n]|$)|(?<=[号码话机])(?=\\d))|(?<=^|\n)(?:第[\\d一二三四五六七八九十]{1,3}条|鉴于|[一二三四五六七八九十]{1,3}、)`,
  'g',
)

interface Fact {
  /** Undefined for the beginning of a clause. */
  word?: string
  /** `word` with the text around it, such as "甲方联系人：". */
  label: string
  value: string
}
const LONGEST_VALUE = 500
/** "甲方指定李华（电话：13900001111）为联系人" */
const appointed = /指定 ?(?=\p{Script=Han}{2,4} ?(?:[（(][^（）()\n]{0,60}[）)])? ?[为作担][^，。；\n]{0,10}联系人)/gu

/** All labelled values in a document, each up to the next label. */
function factsIn(text: string): Fact[] {
  const found = [...text.matchAll(marks)]
    .filter(({ 0: mark, 1: word, index }) => !word || /[:：为]$/.test(mark) || /^[\s，,；;]?$/.test(text.charAt(index - 1)))
    .map(({ 0: mark, 1: word, index }) => {
      const words = /[:：]?[^\s，,。；;、:：（(]*$/.exec(text.slice(Math.max(0, index - 40), index))![0]
      // Behind a colon stands the former label's value: "性别：男民族：汉族".
      const before = word && !/^[:：]/.test(words) ? words.slice(-10) : ''
      return { word, label: before + mark, start: index - before.length, end: index + mark.length }
    })
  return found.map(({ word, label, end }, at) => {
    const value = text.slice(end, Math.min(found[at + 1]?.start ?? text.length, end + LONGEST_VALUE))
    return { word, label, value: value.trimStart().split('\n', 1)[0]! }
  })
}

const holds = (text: string, words: string[]) => words.some((word) => text.includes(word))
const isSide = ({ word }: Fact) => sides.includes(word!)
const isCaller = ({ word }: Fact) => callers.includes(word!)

/** "海月服饰有限公司（以下简称甲方）因…一案，委托明澄律师事务所（以下简称乙方）" */
const introduced = /[（(][^（）()\n]{0,6}称[^（）()\n]{0,3}[甲乙]方/g
const introducedIn = (text: string) =>
  [...text.matchAll(introduced)]
    .map(({ index }) => /[^\s，,。；;：:]*$/.exec(text.slice(Math.max(0, index - 40), index))![0].replace(/^(?:委托|聘请)[人方]/, ''))
    .find((name) => name && !name.includes('律师事务所'))

/** Facts about one side of a contract. If no client is named as a party, all facts are the client's, except those of an opponent. */
function factsOf(asked: 'client' | 'opponent', text: string): Fact[] {
  const facts = factsIn(text.replace(appointed, '联系人：'))
  const isFirm = ({ label, value }: Fact) => holds(label, firms) || (!holds(label, clients) && value.includes('律师事务所'))
  const client = facts.some((fact) => fact.label.includes('甲方') && isSide(fact) && isFirm(fact)) ? '乙方' : '甲方'
  const sideOf = (label: string) => {
    if (label.includes(opponent)) return 'opponent'
    if (holds(label, firms)) return 'firm'
    if (holds(label, clients) || label.includes(client)) return 'client'
    return /[甲乙丙]方/.test(label) ? 'firm' : undefined
  }
  const isNamed = facts.some((fact) => isSide(fact) && sideOf(fact.label) === 'client') || !!introducedIn(text)
  const unnamed = isNamed ? undefined : 'client'
  let side: ReturnType<typeof sideOf> = unnamed
  return facts.filter(({ word, label }) => {
    side = word ? (sideOf(label) ?? side) : unnamed
    return word && side === asked
  })
}

/**
 * The first value of each label counts: contracts name their parties again above the signatures. Remarks and the scope of a business keep all
 * their clauses.
 */
const behind = (facts: Fact[]) =>
  new Map(
    facts
      .map(({ word, value }) => [word!, ofClient.description!.includes(word!) ? value.trim() : clause(value)] as const)
      .filter(([, value]) => value)
      .reverse(),
  )

/** A person is described without labels: "林晓峰，男，汉族，住杭州市西湖区文三路1号". */
function described(text: string): Record<string, string> {
  const sex = /[，,\s](男|女)(?=[，,。；;\s]|$)/.exec(text)?.[1]
  const nation = /[，,\s](\p{Script=Han}{1,5}族)(?=[，,。；;\s]|$)/u.exec(text)?.[1]
  const address = /[，,\s]现?住(?![所址])[在于]?([^，,。；;\n]{4,})/.exec(text)?.[1]
  return { ...(sex && { sex }), ...(nation && { nation }), ...(address && { address }) }
}

const MOST = 100
/** Separates the client's own facts from those of its contacts. A contact's facts follow the contact's name. */
function grouped(facts: Fact[]) {
  const own: Fact[] = []
  const contacts = new Map<string, Fact[]>()
  let group = own
  for (const fact of facts) {
    const name = isCaller(fact) && clause(fact.value).split(/[\s、（(\d]|[为作担][^，。；\n]{0,10}联系人/, 1)[0]!
    if (isSide(fact)) group = own
    if (name && (contacts.has(name) || contacts.size < MOST)) contacts.set(name, (group = contacts.get(name) ?? []))
    group.push(fact)
    // Facts such as an address may also be the client's. A contact's telephone number is not.
    if (group !== own && !ofContactAlone.has(fact.word!)) own.push(fact)
  }
  return { own, contacts }
}

/** The values of a client's fields for a company or a person, from what is told of it. */
const about = (name: string, facts: Fact[]) => ({
  ...(name && !isUnit(name) && described(facts.map(({ value }) => value).join('，'))),
  ...told(ofClient, behind(facts)),
})

export const opponentIn = (text: string, name: string): Record<string, string> => about(name, factsOf('opponent', text))

/** A company or a person, as a contract or a register tells of it. */
export function clientIn(text: string): Record<string, string> {
  const { own } = grouped(factsOf('client', text))
  const heading = own.find((fact) => isSide(fact) && nameIn(fact.value))
  const name = nameIn(heading?.value ?? told(ofClient, behind(own)).name ?? introducedIn(text) ?? '')
  const [, c_start_time, c_end_time] = term.exec(text) ?? []
  const days = Object.entries({ c_start_time, c_end_time, ...told(periods, valuesBehind(labelsOf(periods), text)) })
    .map(([key, value]) => [key, day(value)])
    .filter(([, value]) => value)
  return {
    ...about(name, own),
    ...Object.fromEntries(days),
    ...(name && { name, mark: isUnit(name) ? '单位' : '个人' }),
  }
}

export const contactsIn = (text: string): Record<string, string>[] =>
  [...grouped(factsOf('client', text)).contacts].map(([name, facts]) => {
    const mobile = /1\d{10}|0\d{2,3}-\d{7,8}/.exec(facts[0]!.value)?.[0]
    return { name, ...(mobile && { mobile }), ...told(ofContact, behind(facts)) }
  })
