import { describe, expect, it, test } from 'vitest'
import type { FieldOption } from '../fields/fields'
import { defaultRoleCode, newParty } from '../parties'
import { type ProcedureMap, procedureData, proceduresFor, sectionsFor } from '../procedures'
import { toCaseExtraction, withExtractedParties, withExtractedProcedures } from './caseFill'
import type { ExtractedForm } from './formFill'

const place = { process_codes: 'first', type_id: [1, 4] }
const choices = (...option: FieldOption[]) => ({ option, field_options: JSON.stringify(option) })
const map: ProcedureMap = {
  type_process: [
    { process_code: 'first', process_name: '一审', type_id: [1, 4] },
    { process_code: 'second', process_name: '二审', type_id: '1,2' },
    { process_code: 'review', process_name: '行政复议', type_id: 5 },
  ],
  fields_map: [
    { ...place, field: 'anhao', field_name: '案号', field_type: 'TEXT', description: '如（2026）浙0106民初1234号' },
    { ...place, field: 'sl_type', field_name: '审理程序', field_type: 'SELECT', ...choices({ value: 7, label: '简易程序' }) },
    { ...place, field: 'la_time', field_name: '立案日期', field_type: 'DATETIME' },
    { ...place, field: 'kt_time', field_name: '开庭时间', field_type: 'TIMESTAMP' },
    { ...place, field: 'unit_area', field_name: '所在地区', field_type: 'AREA' },
    { ...place, field: 'file_id', field_name: '受理文书', field_type: 'FILE' },
    { field: 'anhao', field_name: '案号', field_type: 'TEXT', process_codes: 'second', type_id: 1 },
    { field: 'file_id', field_name: '判决书', field_type: 'FILE', process_codes: 'second', type_id: 1 },
  ],
}
const civil = proceduresFor(map, 1)
const sections = (...codes: string[]) => sectionsFor(codes, civil, [])

test('procedures and their fields match the kind of the case, in whatever form type_id is stored', () => {
  const procedureTexts = (type: number) => proceduresFor(map, type).map(({ name, fields }) => name + fields.length)
  expect([1, 2, 3, 4, 5].map(procedureTexts)).toEqual([['一审6', '二审2'], ['二审0'], [], ['一审6'], ['行政复议0']])
})

test('procedures that stay selected keep their values, in the order of selection', () => {
  const [first] = sections('first')
  first!.values.anhao = '（2026）浙0106民初1号'
  const selectedSections = sectionsFor(['second', 'first', 'unknown'], civil, [first!])
  expect(procedureData(selectedSections)).toEqual([
    { process_code: 'second', anhao: '', file_id: '' },
    { process_code: 'first', anhao: '（2026）浙0106民初1号', sl_type: '', la_time: '', kt_time: '', unit_area: '', file_id: '' },
  ])
})

describe('the request to read a document', () => {
  test('describes every field of the chosen procedures', () => {
    const { formFieldsData, process_list, file_fields } = toCaseExtraction(civil, sections('first'))
    expect(formFieldsData.map(({ name }) => name)).toEqual(['getCaseBasicInfo', 'getCasePrivyc', 'getCaseProcessInfo_first'])
    expect(formFieldsData[2]).toEqual({
      name: 'getCaseProcessInfo_first',
      description: '获取案件程序信息-一审',
      fields: [
        { key: 'anhao', type: 'string', description: '案号,如（2026）浙0106民初1234号' },
        { key: 'sl_type', type: 'string', description: '审理程序', enum: ['简易程序'] },
        { key: 'la_time', type: 'string', description: '立案日期，格式YYYY-MM-DD HH:MM:SS' },
        { key: 'kt_time', type: 'string', description: '开庭时间，格式YYYY-MM-DD HH:MM:SS' },
      ],
    })
    expect(process_list).toEqual([{ id: 'first', name: '一审' }])
    expect(file_fields).toEqual([
      { process_id: 'first', field_key: 'file_id', field_name: '受理文书' },
      { process_id: 'second', field_key: 'file_id', field_name: '判决书' },
    ])
  })

  test('lists the options of a choice, unless its definition is damaged', () => {
    const enumOf = (field_options: string) => {
      const fields = [{ ...place, field: 'sl_type', field_name: '审理程序', field_type: 'SELECT', field_options }]
      return toCaseExtraction([], [{ code: 'first', name: '一审', fields }]).formFieldsData[2]!.fields[0]!.enum
    }
    expect([enumOf('[{"value":1,"label":"普通程序"}]'), enumOf(''), enumOf('[{')]).toEqual([['普通程序'], undefined, undefined])
  })

  test('names the procedure with each field if none is selected, and leaves out those without fields', () => {
    const { formFieldsData, process_list } = toCaseExtraction(proceduresFor(map, 2), [])
    expect([formFieldsData.length, process_list]).toEqual([2, [{ id: 'second', name: '二审' }]])
    expect(toCaseExtraction(civil, []).formFieldsData[3]!.fields).toEqual([{ key: 'anhao', type: 'string', description: '二审-案号' }])
  })
})

describe('the parties of a document', () => {
  it.each([
    [1, { c_type: '其他', dsr_type: '单位', type: '是', sex: '女' }, { c_type: 134, dsr_type: 2, type: 1, sex: 1 }],
    [4, { c_type: '其他', dsr_type: '个人', type: '否', sex: '男' }, { c_type: 234, dsr_type: 1, type: 2, sex: 0 }],
    [4, { c_type: '原告', sex: null }, { c_type: 211, dsr_type: 1, type: 2 }],
    [2, { c_type: '未知', sex: '不详', address: null }, { c_type: 111, dsr_type: 1, type: 2, address: '' }],
  ] as const)('get the codes for a case of kind %i: %o', (type, record, party) => {
    const [extractedParty] = withExtractedParties([], { getCasePrivyc: [{ name: '甲', ...record }] }, type)
    expect(extractedParty).toEqual({ ...newParty(defaultRoleCode(type)), name: '甲', ...party })
  })

  test('are added to the parties with a name, and replace those without one', () => {
    const parties = [newParty(111), { ...newParty(121), name: '乙' }]
    const names = (extractedForm: ExtractedForm) => withExtractedParties(parties, extractedForm, 1).map(({ name }) => name)
    expect([names({}), names({ getCasePrivyc: [] }), names({ getCasePrivyc: [{ name: '甲' }] })]).toEqual([
      ['', '乙'],
      ['乙'],
      ['乙', '甲'],
    ])
  })
})

describe('the procedures of a document', () => {
  const anhao = '（2026）浙0106民初1号'
  const record = { anhao, sl_type: '简易程序', la_time: '2026-03-01 00:00:00', kt_time: '2026-04-02 09:30:00' }
  const extractedForm = {
    _process_detection: { process_id: 'first', file_field_key: 'file_id' },
    _uploadedFileInfo: { file_id: 9 },
    getCaseProcessInfo_first: [record],
  }
  const expectedData = {
    process_code: 'first',
    anhao,
    sl_type: 7,
    la_time: '2026-03-01',
    kt_time: '2026-04-02 09:30',
    unit_area: '',
    file_id: 9,
  }

  test('replace the selected ones, and get the values and the file of the document', () => {
    const updatedSections = withExtractedProcedures(sections('second'), extractedForm, civil)
    expect(procedureData(updatedSections)).toEqual([expectedData])
    expect(updatedSections[0]!.texts).toEqual({ sl_type: '简易程序' })
  })

  test('keep the selection if they are in it, and never empty typed values', () => {
    const selectedSections = sections('second', 'first')
    selectedSections[0]!.values.anhao = '二审案号'
    const answer = {
      ...extractedForm,
      getCaseProcessInfo_first: [{ ...record, sl_type: '别的' }],
      getCaseProcessInfo_second: [{ anhao: '' }],
    }
    expect(procedureData(withExtractedProcedures(selectedSections, answer, civil))).toEqual([
      { process_code: 'second', anhao: '二审案号', file_id: '' },
      { ...expectedData, sl_type: '' },
    ])
  })

  test('are selected if none was selected before', () => {
    const answer = { getCaseProcessInfo_second: [{ anhao }], getCaseProcessInfo_first: [{}] }
    expect(withExtractedProcedures([], answer, civil).map(({ code }) => code)).toEqual(['second'])
    expect(withExtractedProcedures(sections('first'), answer, civil).map(({ code }) => code)).toEqual(['first'])
  })
})
