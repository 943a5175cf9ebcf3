import { type NewContact, newContact, withoutEmptyContacts } from '../contacts'
import { type ExtractedForm, type ExtractedRecord, type ExtractionField, type ExtractionForm, extractedRecords } from './formFill'

const textField = (key: string, description: string, choices?: string[]): ExtractionField => ({
  key,
  type: 'string',
  description,
  ...(choices && { enum: choices }),
})
const BASICS = 'getClienttBasicInfo'
const CONTACTS = 'getClientPrivyc'

/** The fields of a new client that the assistant looks for in a document. */
export const clientExtraction: ExtractionForm = {
  formFieldsData: [
    {
      name: BASICS,
      description: '客户基础信息',
      fields: [
        textField('c_num', '客户编号'),
        textField('c_start_time', '合同起始时间，格式YYYY-MM-DD'),
        textField('c_end_time', '合同结束时间，格式YYYY-MM-DD'),
        textField('name', '姓名'),
        textField('legal_per', '法定代表人'),
        textField('address', '单位地址'),
        textField('nation', '民族'),
        { key: 'contact', type: 'number', description: '联系电话' },
        textField('card_num', '证件号码,统一社会信用代码'),
        textField('description', '备注,经营范围'),
        textField('mark', '客户标识', ['个人', '单位']),
        textField('sex', '性别', ['男', '女']),
      ],
    },
    {
      name: CONTACTS,
      description: '客户联系人',
      fields: [
        textField('name', '姓名'),
        textField('mobile', '联系电话'),
        textField('email', '邮箱'),
        textField('address', '办公地址'),
        textField('remark', '备注,经营范围'),
        textField('sex', '性别', ['男', '女']),
      ],
    },
  ],
}

const sexes: Record<string, string> = { 男: '0', 女: '1' }
const marks: Record<string, number> = { 单位: 1, 个人: 2 }

/** Unknown words for `sex` or `mark` are left out, so that the form keeps its values. */
function toFormValues({ sex, mark, ...others }: ExtractedRecord) {
  const texts = Object.fromEntries(Object.entries(others).map(([key, value]) => [key, String(value)]))
  return { ...texts, ...(sexes[sex!] && { sex: sexes[sex!] }), ...(marks[mark!] && { mark: marks[mark!] }) }
}

export const extractedClient = (extractedForm: ExtractedForm) => toFormValues(extractedRecords(extractedForm, BASICS)[0] ?? {})

/** The contacts of the form with those of the document behind them. */
export const withExtractedContacts = (contacts: NewContact[], extractedForm: ExtractedForm): NewContact[] =>
  withoutEmptyContacts([
    ...contacts,
    ...extractedRecords(extractedForm, CONTACTS).map((record) => ({ ...newContact(), ...toFormValues(record) })),
  ])
