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

const STOP = '[^\\n，。；;]+'
const after = (text: string, words: string) => new RegExp(`(?:${words})\\s*[:：]\\s*(${STOP})`).exec(text)?.[1]?.trim()

const day = (text: string | undefined) => {
  const found = /(\d{4})\s*[年./-]\s*(\d{1,2})\s*[月./-]\s*(\d{1,2})/.exec(text ?? '')
  return found && `${found[1]}-${found[2]!.padStart(2, '0')}-${found[3]!.padStart(2, '0')}`
}
/** The day, with its time where the text tells one. */
const moment = (text: string | undefined) => {
  const date = day(text)
  const [, half, hour, minute = '0'] = /(上午|下午)?\s*(\d{1,2})\s*[:：时点]\s*(\d{1,2})?/.exec(text ?? '') ?? []
  if (!date || !hour) return date
  const passed = half === '下午' && Number(hour) < 12 ? Number(hour) + 12 : hour
  return `${date} ${String(passed).padStart(2, '0')}:${minute.padStart(2, '0')}:00`
}
const units: Record<string, number> = { 万: 10_000, 亿: 100_000_000 }
const amount = (text: string | undefined) => {
  const found = /([\d,]+(?:\.\d+)?)\s*([万亿])?/.exec(text ?? '')
  return found && Math.round(Number(found[1]!.replaceAll(',', '')) * (units[found[2]!] ?? 1) * 100) / 100
}

const caseNumber = /[（(]\s*\d{4}\s*[）)]\s*[\p{L}\d]+?号/u
const isUnit = (name: string) => /公司|律所|事务所|局|院|厂|中心|协会|银行|委员会|集团$/.test(name)

const basics: Record<string, (text: string) => string | number | null | undefined> = {
  anyou: (text) => after(text, '案由') ?? /([\p{Script=Han}]{2,16}纠纷)/u.exec(text)?.[1],
  pr_time: (text) => day(after(text, '委托日期|委托时间|签订日期')),
  c_amount: (text) => amount(after(text, '标的额|标的金额|诉讼标的|标的')),
  fee_subject: (text) => after(text, '标的物'),
  w_fee: (text) => amount(after(text, '代理费|律师费|律师代理费')),
  charge_desc: (text) => after(text, '收费简介|收费方式'),
}
const details: Record<string, string> = {
  card_num: '身份证号|公民身份号码|统一社会信用代码',
  address: '住址|住所地|住所|地址',
  legal_man: '法定代表人',
  sex: '性别',
}

/** Each party is named behind its role; what follows up to the next role tells of it. */
function parties(text: string, roles: string[]): Values[] {
  const named = [...text.matchAll(new RegExp(`(?:^|\\n)\\s*(${roles.join('|')})(?:[（(][^）)]*[）)])?\\s*[:：]\\s*(${STOP})`, 'g'))]
  return named.map((found, at) => {
    const own = text.slice(found.index, named[at + 1]?.index)
    const name = found[2]!.split(/[\s,、]/)[0]!
    const more = Object.entries(details).flatMap(([key, words]) => {
      const value = after(own, words) ?? (key === 'sex' ? /[，,]\s*(男|女)[，,]/.exec(own)?.[1] : undefined)
      return value ? [[key, value]] : []
    })
    return {
      dsr_type: isUnit(name) ? '单位' : '个人',
      name,
      c_type: found[1]!,
      // Whoever a pleading names first has it written.
      type: found[1] === named[0]![1] ? '是' : '否',
      ...Object.fromEntries(more),
    }
  })
}

function procedureRecord(text: string, process: string, fields: Field[]): Values {
  const values: Values = {}
  for (const { key, description } of fields) {
    // "一审-立案日期，格式YYYY-MM-DD"
    const label = description.replace(`${process}-`, '').split(/[,，]/)[0]!
    const value =
      key === 'anhao'
        ? caseNumber.exec(text)?.[0]
        : key === 'unit_name'
          ? /[\p{Script=Han}]+(?:人民法院|仲裁委员会)/u.exec(text)?.[0]
          : after(text, label)
    const dated = description.includes('YYYY') ? moment(value) : value
    if (dated) values[key] = dated
  }
  return values
}

/** The latest stage comes first: an appeal names the first instance too. */
const stages: [words: RegExp, name: string][] = [
  [/执行通知|申请执行|执\d*号/, '执行'],
  [/再审|[申再]\d*号/, '再审'],
  [/上诉状|二审|终\d*号/, '二审'],
  [/仲裁/, '仲裁'],
  [/起诉状|一审|传票|受理案件通知|初\d*号/, '一审'],
]

export function fillForm(
  text: string,
  schema: Entry[],
  processes: { id: string; name: string }[],
  files: { process_id: string; field_key: string }[],
) {
  const stage = stages.find(([words]) => words.test(text))?.[1]
  const detected = processes.find(({ name }) => name === stage)
  // Where only one is possible, the document need not name it.
  const process = detected ?? (processes.length === 1 ? processes[0] : undefined)
  const answer: Record<string, unknown> = {}
  for (const { name, fields } of schema) {
    if (name === 'getCasePrivyc') answer[name] = parties(text, fields.find(({ key }) => key === 'c_type')?.enum ?? [])
    else if (name.startsWith('getCaseProcessInfo_')) {
      if (name !== `getCaseProcessInfo_${process?.id}`) continue
      const values = procedureRecord(text, process!.name, fields)
      if (Object.keys(values).length) answer[name] = [values]
    } else {
      const values = fields.flatMap(({ key, description }) => {
        const value = basics[key]?.(text) ?? (basics[key] ? undefined : after(text, description.split(/[,，]/)[0]!))
        return value ? [[key, value]] : []
      })
      if (values.length) answer[name] = [Object.fromEntries(values)]
    }
  }
  if (detected) {
    answer._process_detection = {
      process_id: detected.id,
      file_field_key: files.find(({ process_id }) => process_id === detected.id)?.field_key ?? '',
    }
  }
  return answer
}
