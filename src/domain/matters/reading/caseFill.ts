import type { CaseType } from '../caseTypes'
import type { FieldOption } from '../fields/fields'
import { firstRole, newParty, type Party, partyRoles } from '../parties'
import { type Procedure, type ProcedureField, type ProcedureSection, sectionsFor } from '../procedures'
import { type FoundForm, type FoundRecord, foundRecords, type SoughtField, type SoughtForm, type SoughtGroup } from './formFill'

const text = (key: string, description: string, ...options: string[]): SoughtField => ({
  key,
  type: 'string',
  description,
  ...(options.length && { enum: options }),
})
const amount = (key: string, description: string): SoughtField => ({ key, type: 'number', description })

const BASICS = 'getCaseBasicInfo'
const PARTIES = 'getCasePrivyc'
const groupOf = (code: string) => `getCaseProcessInfo_${code}`

const always: SoughtGroup[] = [
  {
    name: BASICS,
    description: '获取案件基础信息',
    fields: [
      text('case_name', '案件名称,如{原告} Vs {被告}'),
      text('anyou', '案由'),
      text('pr_time', '委托时间，格式YYYY-MM-DD'),
      amount('c_amount', '标的额'),
      text('fee_subject', '标的物'),
      amount('w_fee', '律师代理费'),
      text('charge_desc', '律师收费简介'),
    ],
  },
  {
    name: PARTIES,
    description: '当事人不含代理人',
    fields: [
      text('dsr_type', '当事人类型', '个人', '单位'),
      text('name', '当事人名称'),
      text(
        'c_type',
        '诉讼地位',
        ...['原告', '上诉人', '申请人', '再审申请人', '原审原告', '申请执行人'],
        ...['被告', '被上诉人', '被申请人', '再审被申请人', '原审被告', '被执行人'],
        ...['第三人', '法定代理人', '委托代理人', '其他'],
      ),
      text('card_num', '证件号码'),
      text('sex', '性别'),
      text('address', '地址'),
      text('legal_man', '法定代表人'),
      text('mark', '备注'),
      text('type', '是否委托方', '是', '否'),
    ],
  },
]

const sought = new Set(['TEXT', 'NUMBER', 'TEXTAREA', 'DATE', 'DATETIME', 'TIMESTAMP', 'SELECT', 'MULTI_SELECT', 'LAW_ORG'])
const formats: Record<string, string> = {
  DATE: '，格式YYYY-MM-DD',
  DATETIME: '，格式YYYY-MM-DD HH:MM:SS',
  TIMESTAMP: '，格式YYYY-MM-DD HH:MM:SS',
}

/** The labels of a choice's options; an empty list if its definition is damaged. */
function offeredTexts({ field_type, field_options }: ProcedureField): string[] {
  if (field_type !== 'SELECT' || !field_options) return []
  try {
    return JSON.parse(field_options).map(({ label }: FieldOption) => label)
  } catch {
    return []
  }
}

function soughtField(definition: ProcedureField): SoughtField {
  const { field, field_name, field_type, description } = definition
  const words = [field_name, description].filter(Boolean).join(',') + (formats[field_type] ?? '')
  return field_type === 'NUMBER' ? amount(field, words) : text(field, words, ...offeredTexts(definition))
}

const soughtGroup = ({ code, name, fields }: Procedure): SoughtGroup => ({
  name: groupOf(code),
  description: `获取案件程序信息-${name}`,
  fields: fields.filter(({ field_type }) => sought.has(field_type)).map(soughtField),
})

/** Without a chosen procedure the document may belong to any of them; the name tells their fields apart. */
function anyProcedure(procedure: Procedure): SoughtGroup[] {
  const { fields, ...group } = soughtGroup(procedure)
  const named = fields.map((field) => ({ ...field, description: `${procedure.name}-${field.description}` }))
  return named.length ? [{ ...group, fields: named }] : []
}

/** The fields of a new case that the assistant looks for in a document. */
export function soughtCase(offered: Procedure[], chosen: Procedure[]): SoughtForm {
  return {
    formFieldsData: [...always, ...(chosen.length ? chosen.map(soughtGroup) : offered.flatMap(anyProcedure))],
    process_list: (chosen.length ? chosen : offered).map(({ code, name }) => ({ id: code, name })),
    file_fields: offered.flatMap(({ code, fields }) =>
      fields
        .filter(({ field_type }) => field_type === 'FILE')
        .map(({ field, field_name }) => ({ process_id: code, field_key: field, field_name })),
    ),
  }
}

export const foundBasics = (found: FoundForm) => foundRecords(found, BASICS)[0] ?? {}
export const foundProcedure = (found: FoundForm, code: string) => foundRecords(found, groupOf(code))[0] ?? {}

const sexes: Record<string, Party['sex']> = { 男: 0, 女: 1 }

function foundParty({ dsr_type, type, c_type, sex, ...record }: FoundRecord, caseType: CaseType): Party {
  const role = partyRoles(caseType).find(({ name }) => name === c_type)
  return {
    ...newParty(role?.code ?? firstRole(caseType), dsr_type === '单位' ? 2 : 1),
    ...record,
    type: type === '是' ? 1 : 2,
    ...(sexes[sex!] !== undefined && { sex: sexes[sex!] }),
  }
}

/** Adds the parties of the document, and drops all parties without a name. */
export function withFoundParties(parties: Party[], found: FoundForm, type: CaseType): Party[] {
  if (!found[PARTIES]) return parties
  return [...parties, ...foundRecords(found, PARTIES).map((record) => foundParty(record, type))].filter(({ name }) => name)
}

function chosenWith(found: FoundForm, offered: Procedure[], chosen: string[]): string[] {
  const detected = String(found._process_detection?.process_id ?? '')
  if (offered.some(({ code }) => code === detected)) return chosen.includes(detected) ? chosen : [detected]
  // Procedures with found values are chosen, so that the user sees all values before they are sent.
  return chosen.length ? chosen : offered.map(({ code }) => code).filter((code) => Object.keys(foundProcedure(found, code)).length)
}

/** The document itself, for the field that keeps it. */
function foundFile({ _process_detection: detected, _uploadedFileInfo: file }: FoundForm, code: string): FoundRecord {
  const { process_id, file_field_key } = detected ?? {}
  return file && file_field_key && String(process_id || code) === code ? { [file_field_key]: file.file_id } : {}
}

/** The length to keep: days arrive with a time, and times with seconds. */
const kept: Record<string, number> = { DATETIME: 'YYYY-MM-DD'.length, TIMESTAMP: 'YYYY-MM-DD HH:mm'.length }

function withFound(section: ProcedureSection, found: FoundForm): ProcedureSection {
  const record = { ...foundProcedure(found, section.code), ...foundFile(found, section.code) }
  const values = { ...section.values }
  const texts = { ...section.texts }
  for (const { field, field_type, option = [] } of section.fields) {
    const value = record[field]
    if (value === undefined) continue
    if (field_type === 'SELECT') {
      const choice = option.find(({ label }) => label === value)
      if (choice) [values[field], texts[field]] = [choice.value, choice.label]
    } else {
      values[field] = kept[field_type] ? String(value).slice(0, kept[field_type]) : value
    }
  }
  return { ...section, values, texts }
}

/** The sections of the procedures, with the values found in the document. */
export const withFoundProcedures = (sections: ProcedureSection[], found: FoundForm, offered: Procedure[]) =>
  sectionsFor(
    chosenWith(
      found,
      offered,
      sections.map(({ code }) => code),
    ),
    offered,
    sections,
  ).map((section) => withFound(section, found))
