import { type NewContact, newContact, withoutEmpty } from '../contacts'
import { type FoundForm, type FoundRecord, foundRecords, type SoughtField, type SoughtForm } from './formFill'

const text = (key: string, description: string, choices?: string[]): SoughtField => ({
  key,
  type: 'string',
  description,
  ...(choices && { enum: choices }),
})
const BASICS = 'getClienttBasicInfo'
const CONTACTS = 'getClientPrivyc'

/** The fields of a new client that the assistant looks for in a document. */
export const soughtClient: SoughtForm = {
  formFieldsData: [
    {
      name: BASICS,
      description: '客户基础信息',
      fields: [
        text('c_num', '客户编号'),
        text('c_start_time', '合同起始时间，格式YYYY-MM-DD'),
        text('c_end_time', '合同结束时间，格式YYYY-MM-DD'),
        text('name', '姓名'),
        text('legal_per', '法定代表人'),
        text('address', '单位地址'),
        text('nation', '民族'),
        { key: 'contact', type: 'number', description: '联系电话' },
        text('card_num', '证件号码,统一社会信用代码'),
        text('description', '备注,经营范围'),
        text('mark', '客户标识', ['个人', '单位']),
        text('sex', '性别', ['男', '女']),
      ],
    },
    {
      name: CONTACTS,
      description: '客户联系人',
      fields: [
        text('name', '姓名'),
        text('mobile', '联系电话'),
        text('email', '邮箱'),
        text('address', '办公地址'),
        text('remark', '备注,经营范围'),
        text('sex', '性别', ['男', '女']),
      ],
    },
  ],
}

const sexes: Record<string, string> = { 男: '0', 女: '1' }
const marks: Record<string, number> = { 单位: 1, 个人: 2 }

/** Unknown words for `sex` or `mark` are left out, so that the form keeps its values. */
function withCodes({ sex, mark, ...others }: FoundRecord) {
  const texts = Object.fromEntries(Object.entries(others).map(([key, value]) => [key, String(value)]))
  return { ...texts, ...(sexes[sex!] && { sex: sexes[sex!] }), ...(marks[mark!] && { mark: marks[mark!] }) }
}

export const foundClient = (found: FoundForm) => withCodes(foundRecords(found, BASICS)[0] ?? {})

/** The contacts of the form with those of the document behind them. */
export const withFoundContacts = (contacts: NewContact[], found: FoundForm): NewContact[] =>
  withoutEmpty([...contacts, ...foundRecords(found, CONTACTS).map((record) => ({ ...newContact(), ...withCodes(record) }))])
