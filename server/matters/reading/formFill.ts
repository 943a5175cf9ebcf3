import { partyRoles } from '../../../src/domain/matters/parties.ts'
import { refuse } from '../../refusal.ts'
import { amountOf } from './amounts.ts'
import { claimedAmount } from './claims.ts'
import { clientIn } from './clientFill.ts'
import { disputeIn, engagedParties, stagesEngaged, statedAmount } from './engagement.ts'
import { dateIn, isUnit, labelsOf, nameIn, normaliseText, pickFieldValues, valueAt, valuesBehind } from './labels.ts'

/** Reads form values out of a document's text by the words that lawyers' documents use. */
export interface Field {
  key: string
  type: string
  description: string
  enum?: string[]
}
export interface FieldGroup {
  name: string
  /** For the language model, like those of the fields. */
  description?: string
  fields: Field[]
}
type Values = Record<string, string | number>

/** Limit for the fields of a form and for the parties of a case. */
const MAX_ENTRIES = 1000

/** The day, with its time where the text tells one. */
export const dateTimeIn = (text: string | undefined) => {
  const date = dateIn(text)
  const [, half, hour, minute = '0'] = /(上午|下午)?\s*(\d{1,2})\s*[:：时点]\s*(\d{1,2})?/.exec(text ?? '') ?? []
  if (!date || !hour) return date
  const hour24 = half === '下午' && Number(hour) < 12 ? Number(hour) + 12 : hour
  return `${date} ${String(hour24).padStart(2, '0')}:${minute.padStart(2, '0')}:00`
}
/** A court's number, not that of a contract: "合同编号：（2026）…号", "（2026）明澄律民代字第12号". */
export const caseNumberPattern = /(?<!(?:编|合同|协议)号 ?[:：为]? ?)[（(]\s*\d{4}\s*[）)]\s*(?!\p{L}*(?:律|代字))[\p{L}\d]{1,30}?号/u
// Both patterns find their last word first and then look back for the text before it.
const disputePattern = /(?<!发生|产生|引起|解决|处理|避免|的)纠纷(?<=([^\n，。；;]{4,200}))(?=一?案|向|提?起诉|[\s，,。；;）)]|$)/u
/** "西湖区人民法院", "三亚市城郊人民法院", but not "起诉时需向人民法院提交". */
export const courtPattern = /(?:(?<=[省市区县州旗盟级高一二三郊坝河])人民法院|仲裁委员会)(?<=(\p{Script=Han}{5,30}))/u
/** A contract names the court for disputes about itself. */
const contractDisputes = /(?:协商不成|(?<!劳动|人事)争议)[^。\n]*/g
/** Labels of a case's fields in documents, the most reliable first. */
const caseLabels: Record<string, string[]> = {
  anyou: ['案由'],
  pr_time: ['委托日期', '委托时间'],
  signing_time: ['签订日期'],
  c_amount: ['标的额', '标的总额', '标的金额', '诉讼标的', '标的'],
  fee_subject: ['标的物'],
  w_fee: ['代理费', '律师费', '律师代理费', '代理费用', '律师费用'],
  charge_desc: ['收费简介', '收费方式'],
  trial_time: ['开庭时间', '应到时间'],
}
const partyLabels: Record<string, string[]> = {
  card_num: ['身份证号', '身份证号码', '公民身份号码', '证件号码', '统一社会信用代码'],
  address: ['住址', '住所地', '住所', '地址', '住'],
  legal_man: ['法定代表人', '负责人', '经营者'],
  sex: ['性别'],
}
/** The text about a company may also tell the number and the address of its head. */
const companyLabels: Record<string, string[]> = {
  card_num: ['统一社会信用代码', '证件号码'],
  address: ['住所地', '住所', '经营场所', '营业场所', '地址', '住址', '住'],
  legal_man: partyLabels.legal_man!,
}
/** The words behind the last party: "原告何春燕与被告腾远公司、第三人陆港公司货运代理合同纠纷". */
function causeAfterParties(namedParties: Values[], text: string) {
  const words = namedParties.reduce((rest, { name }) => rest.split(String(name)).at(-1)!, disputePattern.exec(text)?.[1] ?? '')
  return /\p{Script=Han}{4,18}$/u.exec(words.replace(/^.*(?:因|[原被]告|第三人|[诉请行]人)/, ''))?.[0]
}
const criminalCharge = /涉嫌(\p{Script=Han}{1,15}?罪)/u

/** Values by field key, also found under other labels than the form's or in running text. */
function caseValuesIn(text: string, valuesByLabel: Map<string, string>, namedParties: Values[], stage?: string) {
  const { anyou, pr_time, signing_time, c_amount, fee_subject, w_fee, charge_desc, trial_time } = pickFieldValues(caseLabels, valuesByLabel)
  const number = caseNumberPattern.exec(text)?.[0].replace(/\s/g, '') ?? ''
  return new Map<string, string | number | null | undefined>(
    Object.entries({
      anyou: anyou ?? disputeIn(text).cause ?? causeAfterParties(namedParties, text) ?? criminalCharge.exec(text)?.[1],
      // Other contracts are what the case is about.
      pr_time: dateIn(pr_time ?? (stagesEngaged(text) && signing_time)),
      c_amount: amountOf(c_amount ?? '') ?? statedAmount(text, caseLabels.c_amount!) ?? claimedAmount(text),
      fee_subject,
      w_fee: amountOf(w_fee ?? '') ?? statedAmount(text, caseLabels.w_fee!),
      charge_desc,
      // An appeal has no number yet and names that of the first instance.
      anhao: [undefined, stage].includes(stageOf(number)) ? number : '',
      trial_time: dateTimeIn(trial_time),
      // An appeal names the court of the first instance before its own. Others: "本案由…管辖", "受理法院为…", "甲方拟向…起诉".
      unit_name: courtPattern
        .exec(text.replace(contractDisputes, '').split('此致', 2).at(-1)!)?.[1]
        ?.replace(/^.*(?:由|诉至|法院[为是]|向(?!阳))/, ''),
    }),
  )
}

/** A line that begins with a role: "被告二：", "被告（反诉原告）：", "答辩人（被告）：", in forms also "原告（自然人） 姓名：". */
const partyHeading =
  /^[ \t\u3000]*([^\s:：（(]{1,20}?)[\d一二三四五六七八九十]{0,3}(?:[（(]([^）)\n]{0,50})[）)])?(?:\s*[:：]|(?=\s+(?:姓名|名称)\s*[:：]))/gm
/** What may stand before a party's name: "1.", "姓名：". */
const namePrefix = /^(?:\d{1,2}\s*[.．、]|(?:姓名|名称)\s*[:：])\s*/
/** Labels that pleadings write without a colon: "，住杭州市文三路1号，公民身份号码330106". */
const labelWithoutColon = /(住所地|[经营][营业]场所|[，,]现?住(?![所址])|号码|代码)为?(?=[\p{L}\d]| \d)/gu

const phoneNumber = /(?:电话|手机|联系方式)(?:号码?)?[:：为 ]{0,3}(\d[\d-]{6,20})/

/** Reads the parties: a name follows its role, and the text up to the next role or agent describes that party. */
export function partiesIn(text: string, roles: string[]): Values[] {
  const knownRoles = new Set(roles)
  const partyStarts: { role: string; index: number; name: string }[] = []
  for (const { 0: heading, 1: word = '', 2: position = '', index } of text.matchAll(partyHeading)) {
    const role = [word, position].find((it) => knownRoles.has(it))
    const value = role && valueAt(text, index + heading.length)
    const name = value && nameIn(value.replace(namePrefix, '').split('、', 1)[0]!)
    // The signature names a party again.
    if (name && !partyStarts.some((it) => it.name === name)) partyStarts.push({ role, index, name })
    if (partyStarts.length === MAX_ENTRIES) break
  }
  return partyStarts.map(({ role, index, name }, at) => {
    const partyText = text.slice(index, partyStarts[at + 1]?.index).split(/代理人|请求|事项|一案/, 1)[0]!
    const labels = isUnit(name) ? companyLabels : partyLabels
    const { sex = /[，,]\s*(男|女)[，,]/.exec(partyText)?.[1], ...otherValues } = pickFieldValues(
      labels,
      valuesBehind(labelsOf(labels), partyText.replace(labelWithoutColon, '$1：')),
    )
    // Behind these words stands the number of a lawyer or of the court.
    const phone = phoneNumber.exec(partyText.split(/律师|法官|法庭|书记员/, 1)[0]!)?.[1]
    return {
      dsr_type: isUnit(name) ? '单位' : '个人',
      name,
      c_type: role,
      // The party named first has the pleading written, so it is the client.
      type: role === partyStarts[0]!.role ? '是' : '否',
      // Forms have both to tick: "男□ 女☑".
      ...(sex && !isUnit(name) && { sex: /[男女](?=\s*[☑√■])/.exec(sex)?.[0] ?? sex }),
      ...(phone && { phone }),
      ...otherValues,
    }
  })
}

/** Agents are no parties, and "其他：" is a heading like any other. */
const roles = partyRoles(1).flatMap(({ name }) => (/代理人|其他/.test(name) ? [] : [name]))
const officialLetter = /^\s*.{0,40}(?:法院|检察院|公安局|仲裁委员会)/
/** Contracts, letters and loan notes tell of several people. A number may stand above their title. */
const titleForSeveral = /^.{0,60}(?:合同|协议|[函书](?!\p{Script=Han})|[借欠收][条据])/su
/** "采购合同\n甲方：…\n乙方：…": the client may be either side. In contracts with a law firm it is the other one. */
const contractOfOthers = /^(?!.*(?:律师事务所|律所|法律(?:服务|顾问)|委托[人方])).{0,60}(?:合同|协议).*乙方/su
/** The client of a pleading is the party named first. Letters of courts and other authorities do not tell whose client a party is. */
function clientOf(text: string, [first]: Values[]): { client: Values; contacts: Values[] } {
  if (first && !officialLetter.test(text) && !stagesEngaged(text)) {
    const { dsr_type, legal_man, phone, c_type: _role, type: _type, ...others } = first
    const renamedValues = { ...(legal_man && { legal_per: legal_man }), ...(phone && { contact: phone }) }
    return { client: { ...others, mark: dsr_type!, ...renamedValues }, contacts: [] }
  }
  const found = clientIn(text)
  const isUnclear = found.client.name ? contractOfOthers.test(text) : officialLetter.test(text) || titleForSeveral.test(text)
  return isUnclear ? { client: {}, contacts: [] } : found
}

/** The latest stage comes first: an appeal names the first instance too. */
const stagePatterns: [words: RegExp, name: string][] = [
  [/执行通知|申请执行|执\d*号/, '执行'],
  [/再审|[申再]\d*号/, '再审'],
  [/上诉[状人]|原审[原被]告|二审|终\d*号/, '二审'],
  // Suits after an arbitration name it too: "原告（原仲裁申请人）：".
  [/起诉状|初\d*号/, '一审'],
  [/仲裁/, '仲裁'],
  [/一审|传票|受理案件通知/, '一审'],
]
/** The beginning of a document tells its stage: a judgment ends with a word on appeals. */
const stageOf = (text: string) =>
  (stagePatterns.find(([words]) => words.test(text.slice(0, 100))) ?? stagePatterns.find(([words]) => words.test(text)))?.[1]

export function fillForm(
  document: string,
  schema: FieldGroup[],
  processes: { id: string; name: string }[],
  files: { process_id: string; field_key: string }[],
) {
  const text = normaliseText(document)
  const possibleStages = stagesEngaged(text) ?? [stageOf(text)]
  const detectedProcess = possibleStages.flatMap((stage) => processes.filter(({ name }) => name === stage))[0]
  // If the form offers only one procedure, the document need not name it. One of another stage names another court.
  const process = detectedProcess ?? (processes.length === 1 && !possibleStages.some(Boolean) ? processes[0] : undefined)

  // "一审-立案日期，格式YYYY-MM-DD"
  const prefix = process ? `${process.name}-` : ''
  const labelOf = ({ description }: Field) => description.slice(description.startsWith(prefix) ? prefix.length : 0).split(/[,，]/, 1)[0]!
  const labels = schema.flatMap(({ fields }) => fields.map(labelOf))
  if (labels.length > MAX_ENTRIES) refuse('表单的字段过多')
  const valuesByLabel = valuesBehind([...labelsOf(caseLabels), ...labels], text)
  const namedParties = partiesIn(text, roles)
  const caseValues = caseValuesIn(text, valuesByLabel, namedParties, process?.name)
  const fillFields = (fields: Field[]): Values =>
    Object.fromEntries(
      fields.flatMap((field) => {
        const written = valuesByLabel.get(labelOf(field))
        const value = caseValues.has(field.key)
          ? caseValues.get(field.key)
          : field.description.includes('YYYY')
            ? dateTimeIn(written)
            : written
        return value ? [[field.key, value]] : []
      }),
    )

  let clientData: ReturnType<typeof clientOf> | undefined
  const readClient = () => (clientData ??= clientOf(text, namedParties))
  const readGroup = (name: string, fields: Field[]): Values[] => {
    if (name === 'getCasePrivyc') return namedParties.length ? namedParties : engagedParties(text)
    if (name === 'getClienttBasicInfo') return [readClient().client]
    if (name === 'getClientPrivyc') return readClient().contacts
    const isOther = name.startsWith('getCaseProcessInfo_') && name !== `getCaseProcessInfo_${process?.id}`
    return isOther ? [] : [fillFields(fields)]
  }

  const answer: Record<string, unknown> = {}
  for (const [name, fields] of new Map(schema.map((entry) => [entry.name, entry.fields]))) {
    const found = readGroup(name, fields).filter((values) => Object.keys(values).length)
    if (found.length) answer[name] = found
  }
  if (detectedProcess) {
    answer._process_detection = {
      process_id: detectedProcess.id,
      file_field_key: files.find(({ process_id }) => process_id === detectedProcess.id)?.field_key ?? '',
    }
  }
  return answer
}
