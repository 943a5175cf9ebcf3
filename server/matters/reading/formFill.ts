import { partyRoles } from '../../../src/domain/matters/parties.ts'
import { refuse } from '../../refusal.ts'
import { amountOf } from './amounts.ts'
import { clientIn, contactsIn } from './clientFill.ts'
import { amountSaid, disputeIn, engagedParties, stagesEngaged } from './engagement.ts'
import { day, isUnit, labelsOf, nameIn, tidied, told, valueAt, valuesBehind } from './labels.ts'

/** Reads form values out of a document's text by the words that lawyers' documents use. */
interface Field {
  key: string
  type: string
  description: string
  enum?: string[]
}
interface Entry {
  name: string
  fields: Field[]
}
type Values = Record<string, string | number>

/** Limit for the fields of a form and for the parties of a case. */
const MOST = 1000

/** The day, with its time where the text tells one. */
const moment = (text: string | undefined) => {
  const date = day(text)
  const [, half, hour, minute = '0'] = /(上午|下午)?\s*(\d{1,2})\s*[:：时点]\s*(\d{1,2})?/.exec(text ?? '') ?? []
  if (!date || !hour) return date
  const passed = half === '下午' && Number(hour) < 12 ? Number(hour) + 12 : hour
  return `${date} ${String(passed).padStart(2, '0')}:${minute.padStart(2, '0')}:00`
}
/** A court's number, not that of a contract: "合同编号：（2026）…号", "（2026）明澄律民代字第12号". */
export const caseNumber = /(?<!(?:编|合同|协议)号 ?[:：为]? ?)[（(]\s*\d{4}\s*[）)]\s*(?!\p{L}*(?:律|代字))[\p{L}\d]{1,30}?号/u
// Both patterns find their last word first and then look back for the text before it.
const dispute = /(?<!发生|产生|引起|解决|处理|避免|的)纠纷(?<=([^\n，。；;]{4,200}))(?=一?案|向|提?起诉|[\s，,。；;）)]|$)/u
export const court = /(?:人民法院|仲裁委员会)(?<=(\p{Script=Han}{5,30}))/u
/** A contract names the court for disputes about itself. */
const ownDisputes = /(?:协商不成|(?<!劳动|人事)争议)[^。\n]*/g
/** Labels of a case's fields in documents, the most reliable first. */
const ofCase: Record<string, string[]> = {
  anyou: ['案由'],
  pr_time: ['委托日期', '委托时间', '签订日期'],
  c_amount: ['标的额', '标的金额', '诉讼标的', '标的'],
  fee_subject: ['标的物'],
  w_fee: ['代理费', '律师费', '律师代理费', '代理费用', '律师费用'],
  charge_desc: ['收费简介', '收费方式'],
  trial_time: ['开庭时间', '应到时间'],
}
const ofParty: Record<string, string[]> = {
  card_num: ['身份证号', '身份证号码', '公民身份号码', '证件号码', '统一社会信用代码'],
  address: ['住址', '住所地', '住所', '地址', '住'],
  legal_man: ['法定代表人', '负责人', '经营者'],
  sex: ['性别'],
}
/** The words behind the last party: "原告何春燕与被告腾远公司、第三人陆港公司货运代理合同纠纷". */
function causeBehind(named: Values[], text: string) {
  const words = named.reduce((rest, { name }) => rest.split(String(name)).at(-1)!, dispute.exec(text)?.[1] ?? '')
  return /\p{Script=Han}{4,18}$/u.exec(words.replace(/^.*(?:因|[原被]告|第三人|[诉请行]人)/, ''))?.[0]
}
const charge = /涉嫌(\p{Script=Han}{1,15}?罪)/u

/** Values by field key, also found under other labels than the form's or in running text. */
function knownValues(text: string, behind: Map<string, string>, named: Values[], stage?: string) {
  const { anyou, pr_time, c_amount, fee_subject, w_fee, charge_desc, trial_time } = told(ofCase, behind)
  const number = caseNumber.exec(text)?.[0].replace(/\s/g, '') ?? ''
  return new Map<string, string | number | null | undefined>(
    Object.entries({
      anyou: anyou ?? disputeIn(text).cause ?? causeBehind(named, text) ?? charge.exec(text)?.[1],
      pr_time: day(pr_time),
      c_amount: amountOf(c_amount ?? '') ?? amountSaid(text, ofCase.c_amount!),
      fee_subject,
      w_fee: amountOf(w_fee ?? '') ?? amountSaid(text, ofCase.w_fee!),
      charge_desc,
      // An appeal has no number yet and names that of the first instance.
      anhao: [undefined, stage].includes(stageOf(number)) ? number : '',
      trial_time: moment(trial_time),
      // An appeal names the court of the first instance before its own. Others: "本案由…管辖", "受理法院为…", "甲方拟向…起诉".
      unit_name: court.exec(text.replace(ownDisputes, '').split('此致', 2).at(-1)!)?.[1]?.replace(/^.*(?:由|诉至|法院[为是]|向(?!阳))/, ''),
    }),
  )
}

/** A line that begins with a role: "被告二：", "被告（反诉原告）：", "答辩人（被告）：", in forms also "原告（自然人） 姓名：". */
const headings =
  /^[ \t\u3000]*([^\s:：（(]{1,20}?)[\d一二三四五六七八九十]{0,3}(?:[（(]([^）)\n]{0,50})[）)])?(?:\s*[:：]|(?=\s+(?:姓名|名称)\s*[:：]))/gm
/** What may stand before a party's name: "1.", "姓名：". */
const beforeName = /^(?:\d{1,2}\s*[.．、]|(?:姓名|名称)\s*[:：])\s*/
/** Labels that pleadings write without a colon: "，住杭州市文三路1号，公民身份号码330106". */
const bare = /(住所地|[，,]现?住(?![所址])|号码|代码)为?(?=[\p{L}\d])/gu

/** Reads the parties: a name follows its role, and the text up to the next role or agent describes that party. */
export function parties(text: string, roles: string[]): Values[] {
  const known = new Set(roles)
  const named: { role: string; index: number; name: string }[] = []
  for (const { 0: heading, 1: word = '', 2: position = '', index } of text.matchAll(headings)) {
    const role = [word, position].find((it) => known.has(it))
    const value = role && valueAt(text, index + heading.length)
    const name = value && nameIn(value.replace(beforeName, '').split('、', 1)[0]!)
    // The signature names a party again.
    if (name && !named.some((it) => it.name === name)) named.push({ role, index, name })
    if (named.length === MOST) break
  }
  return named.map(({ role, index, name }, at) => {
    const own = text.slice(index, named[at + 1]?.index).split(/代理人|请求|事项|一案/, 1)[0]!
    const { sex = /[，,]\s*(男|女)[，,]/.exec(own)?.[1], ...others } = told(
      ofParty,
      valuesBehind(labelsOf(ofParty), own.replace(bare, '$1：')),
    )
    return {
      dsr_type: isUnit(name) ? '单位' : '个人',
      name,
      c_type: role,
      // The party named first has the pleading written, so it is the client.
      type: role === named[0]!.role ? '是' : '否',
      // Forms have both to tick: "男□ 女☑".
      ...(sex && !isUnit(name) && { sex: /[男女](?=\s*[☑√■])/.exec(sex)?.[0] ?? sex }),
      ...others,
    }
  })
}

/** Agents are no parties, and "其他：" is a heading like any other. */
const roles = partyRoles(1).flatMap(({ name }) => (/代理人|其他/.test(name) ? [] : [name]))
const official = /^\s*.{0,40}(?:法院|检察院|公安局|仲裁委员会)/
/** The client of a pleading is the party named first. Letters of courts and other authorities do not tell whose client a party is. */
function clientOf(text: string, [first]: Values[]): { client: Values; contacts: Values[] } {
  if (first && !official.test(text) && !stagesEngaged(text)) {
    const { dsr_type, legal_man, c_type: _role, type: _type, ...others } = first
    return { client: { ...others, mark: dsr_type!, ...(legal_man && { legal_per: legal_man }) }, contacts: [] }
  }
  const client = clientIn(text)
  return official.test(text) && !client.name ? { client: {}, contacts: [] } : { client, contacts: contactsIn(text) }
}

/** The latest stage comes first: an appeal names the first instance too. */
const stages: [words: RegExp, name: string][] = [
  [/执行通知|申请执行|执\d*号/, '执行'],
  [/再审|[申再]\d*号/, '再审'],
  [/上诉状|二审|终\d*号/, '二审'],
  [/仲裁/, '仲裁'],
  [/起诉状|一审|传票|受理案件通知|初\d*号/, '一审'],
]
/** The beginning of a document tells its stage: a judgment ends with a word on appeals. */
const stageOf = (text: string) =>
  (stages.find(([words]) => words.test(text.slice(0, 100))) ?? stages.find(([words]) => words.test(text)))?.[1]

export function fillForm(
  document: string,
  schema: Entry[],
  processes: { id: string; name: string }[],
  files: { process_id: string; field_key: string }[],
) {
  const text = tidied(document)
  const possible = stagesEngaged(text) ?? [stageOf(text)]
  const detected = possible.flatMap((stage) => processes.filter(({ name }) => name === stage))[0]
  // If the form offers only one procedure, the document need not name it.
  const process = detected ?? (processes.length === 1 ? processes[0] : undefined)

  // "一审-立案日期，格式YYYY-MM-DD"
  const prefix = process ? `${process.name}-` : ''
  const labelOf = ({ description }: Field) => description.slice(description.startsWith(prefix) ? prefix.length : 0).split(/[,，]/, 1)[0]!
  const labels = schema.flatMap(({ fields }) => fields.map(labelOf))
  if (labels.length > MOST) refuse('表单的字段过多')
  const behind = valuesBehind([...labelsOf(ofCase), ...labels], text)
  const named = parties(text, roles)
  const known = knownValues(text, behind, named, process?.name)
  const filled = (fields: Field[]): Values =>
    Object.fromEntries(
      fields.flatMap((field) => {
        const written = behind.get(labelOf(field))
        const value = known.has(field.key) ? known.get(field.key) : field.description.includes('YYYY') ? moment(written) : written
        return value ? [[field.key, value]] : []
      }),
    )

  const readGroup = (name: string, fields: Field[]): Values[] => {
    if (name === 'getCasePrivyc') return named.length ? named : engagedParties(text)
    if (name === 'getClienttBasicInfo') return [clientOf(text, named).client]
    if (name === 'getClientPrivyc') return clientOf(text, named).contacts
    const isOther = name.startsWith('getCaseProcessInfo_') && name !== `getCaseProcessInfo_${process?.id}`
    return isOther ? [] : [filled(fields)]
  }

  const answer: Record<string, unknown> = {}
  for (const [name, fields] of new Map(schema.map((entry) => [entry.name, entry.fields]))) {
    const found = readGroup(name, fields).filter((values) => Object.keys(values).length)
    if (found.length) answer[name] = found
  }
  if (detected) {
    answer._process_detection = {
      process_id: detected.id,
      file_field_key: files.find(({ process_id }) => process_id === detected.id)?.field_key ?? '',
    }
  }
  return answer
}
