import type { CaseType } from '../caseTypes'
import type { FieldOption } from '../fields/fields'
import { defaultRoleCode, newParty, type Party, partyRoles } from '../parties'
import { type Procedure, type ProcedureField, type ProcedureSection, sectionsFor } from '../procedures'
import {
  type ExtractedForm,
  type ExtractedRecord,
  type ExtractionField,
  type ExtractionForm,
  type ExtractionGroup,
  extractedRecords,
} from './formFill'

const textField = (key: string, description: string, ...options: string[]): ExtractionField => ({
  key,
  type: 'string',
  description,
  ...(options.length && { enum: options }),
})
const amountField = (key: string, description: string): ExtractionField => ({ key, type: 'number', description })

const BASICS = 'getCaseBasicInfo'
const PARTIES = 'getCasePrivyc'
const procedureGroupName = (code: string) => `getCaseProcessInfo_${code}`

const commonGroups: ExtractionGroup[] = [
  {
    name: BASICS,
    description: '获取案件基础信息',
    fields: [
      textField('case_name', '案件名称,如{原告} Vs {被告}'),
      textField('anyou', '案由'),
      textField('pr_time', '委托时间，格式YYYY-MM-DD'),
      amountField('c_amount', '标的额'),
      textField('fee_subject', '标的物'),
      amountField('w_fee', '律师代理费'),
      textField('charge_desc', '律师收费简介'),
    ],
  },
  {
    name: PARTIES,
    description: '当事人不含代理人',
    fields: [
      textField('dsr_type', '当事人类型', '个人', '单位'),
      textField('name', '当事人名称'),
      textField(
        'c_type',
        '诉讼地位',
        ...['原告', '上诉人', '申请人', '再审申请人', '原审原告', '申请执行人'],
        ...['被告', '被上诉人', '被申请人', '再审被申请人', '原审被告', '被执行人'],
        ...['第三人', '法定代理人', '委托代理人', '其他'],
      ),
      textField('card_num', '证件号码'),
      textField('sex', '性别'),
      textField('address', '地址'),
      textField('legal_man', '法定代表人'),
      textField('mark', '备注'),
      textField('type', '是否委托方', '是', '否'),
    ],
  },
]

const extractableTypes = new Set(['TEXT', 'NUMBER', 'TEXTAREA', 'DATE', 'DATETIME', 'TIMESTAMP', 'SELECT', 'MULTI_SELECT', 'LAW_ORG'])
const formatHints: Record<string, string> = {
  DATE: '，格式YYYY-MM-DD',
  DATETIME: '，格式YYYY-MM-DD HH:MM:SS',
  TIMESTAMP: '，格式YYYY-MM-DD HH:MM:SS',
}

/** The labels of a choice's options; an empty list if its definition is damaged. */
function optionLabels({ field_type, field_options }: ProcedureField): string[] {
  if (field_type !== 'SELECT' || !field_options) return []
  try {
    return JSON.parse(field_options).map(({ label }: FieldOption) => label)
  } catch {
    return []
  }
}

function toExtractionField(definition: ProcedureField): ExtractionField {
  const { field, field_name, field_type, description } = definition
  const words = [field_name, description].filter(Boolean).join(',') + (formatHints[field_type] ?? '')
  return field_type === 'NUMBER' ? amountField(field, words) : textField(field, words, ...optionLabels(definition))
}

const toExtractionGroup = ({ code, name, fields }: Procedure): ExtractionGroup => ({
  name: procedureGroupName(code),
  description: `获取案件程序信息-${name}`,
  fields: fields.filter(({ field_type }) => extractableTypes.has(field_type)).map(toExtractionField),
})

/** Without a chosen procedure the document may belong to any of them; the name tells their fields apart. */
function toNamedGroups(procedure: Procedure): ExtractionGroup[] {
  const { fields, ...group } = toExtractionGroup(procedure)
  const namedFields = fields.map((field) => ({ ...field, description: `${procedure.name}-${field.description}` }))
  return namedFields.length ? [{ ...group, fields: namedFields }] : []
}

/** The fields of a new case that the assistant looks for in a document. */
export function toCaseExtraction(procedures: Procedure[], selectedProcedures: Procedure[]): ExtractionForm {
  return {
    formFieldsData: [
      ...commonGroups,
      ...(selectedProcedures.length ? selectedProcedures.map(toExtractionGroup) : procedures.flatMap(toNamedGroups)),
    ],
    process_list: (selectedProcedures.length ? selectedProcedures : procedures).map(({ code, name }) => ({ id: code, name })),
    file_fields: procedures.flatMap(({ code, fields }) =>
      fields
        .filter(({ field_type }) => field_type === 'FILE')
        .map(({ field, field_name }) => ({ process_id: code, field_key: field, field_name })),
    ),
  }
}

export const extractedBasics = (extractedForm: ExtractedForm) => extractedRecords(extractedForm, BASICS)[0] ?? {}
export const extractedProcedure = (extractedForm: ExtractedForm, code: string) =>
  extractedRecords(extractedForm, procedureGroupName(code))[0] ?? {}

const sexes: Record<string, Party['sex']> = { 男: 0, 女: 1 }

function toParty({ dsr_type, type, c_type, sex, ...record }: ExtractedRecord, caseType: CaseType): Party {
  const role = partyRoles(caseType).find(({ name }) => name === c_type)
  return {
    ...newParty(role?.code ?? defaultRoleCode(caseType), dsr_type === '单位' ? 2 : 1),
    ...record,
    type: type === '是' ? 1 : 2,
    ...(sexes[sex!] !== undefined && { sex: sexes[sex!] }),
  }
}

/** Adds the parties of the document, and drops all parties without a name. */
export function withExtractedParties(parties: Party[], extractedForm: ExtractedForm, type: CaseType): Party[] {
  if (!extractedForm[PARTIES]) return parties
  return [...parties, ...extractedRecords(extractedForm, PARTIES).map((record) => toParty(record, type))].filter(({ name }) => name)
}

function selectProcedureCodes(extractedForm: ExtractedForm, procedures: Procedure[], selectedCodes: string[]): string[] {
  const detectedCode = String(extractedForm._process_detection?.process_id ?? '')
  if (procedures.some(({ code }) => code === detectedCode)) return selectedCodes.includes(detectedCode) ? selectedCodes : [detectedCode]
  // Procedures with found values are chosen, so that the user sees all values before they are sent.
  return selectedCodes.length
    ? selectedCodes
    : procedures.map(({ code }) => code).filter((code) => Object.keys(extractedProcedure(extractedForm, code)).length)
}

/** The document itself, for the field that keeps it. */
function extractedFile({ _process_detection: detection, _uploadedFileInfo: file }: ExtractedForm, code: string): ExtractedRecord {
  const { process_id, file_field_key } = detection ?? {}
  return file && file_field_key && String(process_id || code) === code ? { [file_field_key]: file.file_id } : {}
}

/** The length to keep: days arrive with a time, and times with seconds. */
const dateTextLengths: Record<string, number> = { DATETIME: 'YYYY-MM-DD'.length, TIMESTAMP: 'YYYY-MM-DD HH:mm'.length }

function withExtractedValues(section: ProcedureSection, extractedForm: ExtractedForm): ProcedureSection {
  const record = { ...extractedProcedure(extractedForm, section.code), ...extractedFile(extractedForm, section.code) }
  const values = { ...section.values }
  const texts = { ...section.texts }
  for (const { field, field_type, option = [] } of section.fields) {
    const value = record[field]
    if (value === undefined) continue
    if (field_type === 'SELECT') {
      const choice = option.find(({ label }) => label === value)
      if (choice) [values[field], texts[field]] = [choice.value, choice.label]
    } else {
      values[field] = dateTextLengths[field_type] ? String(value).slice(0, dateTextLengths[field_type]) : value
    }
  }
  return { ...section, values, texts }
}

/** The sections of the procedures, with the values found in the document. */
export const withExtractedProcedures = (sections: ProcedureSection[], extractedForm: ExtractedForm, procedures: Procedure[]) =>
  sectionsFor(
    selectProcedureCodes(
      extractedForm,
      procedures,
      sections.map(({ code }) => code),
    ),
    procedures,
    sections,
  ).map((section) => withExtractedValues(section, extractedForm))
