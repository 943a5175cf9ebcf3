import type { ProcedureMap } from '../../../src/domain/matters/procedures.ts'
import { type FormFields, readDateTime, readDay, readInteger } from '../../readers.ts'

/** A procedure, with the types of cases that can go through it. */
interface Procedure {
  process_code: string
  process_name: string
  type_id: number[]
}
const procedure = (process_code: string, process_name: string, ...type_id: number[]): Procedure => ({ process_code, process_name, type_id })

/** In the order in which cases go through them. An arbitration may go on at court: labour disputes often do. */
const procedures = [
  procedure('investigation', '侦查', 4),
  procedure('prosecution', '审查起诉', 4),
  procedure('review', '行政复议', 5),
  procedure('arbitration', '仲裁', 3),
  procedure('first', '一审', 1, 2, 3, 4, 5),
  procedure('second', '二审', 1, 2, 3, 4, 5),
  procedure('retrial', '再审', 1, 2, 3, 4, 5),
  procedure('execution', '执行', 1, 2, 3, 5),
]
/** The name of a procedure that cases of this kind can go through; nothing for any other. */
export const procedureName = (code: string, type: number) =>
  procedures.find(({ process_code, type_id }) => process_code === code && type_id.includes(type))?.process_name

type FieldType = 'TEXT' | 'SELECT' | 'DATETIME' | 'TIMESTAMP' | 'AREA' | 'LAW_ORG' | 'FILE'
interface Field {
  field: string
  field_name: string
  field_type: FieldType
  option?: { value: number; label: string }[]
  description?: string
}
const toOptions = (...labels: string[]) => labels.map((label, at) => ({ value: at + 1, label }))

const courtFields: Field[] = [
  { field: 'anhao', field_name: '案号', field_type: 'TEXT', description: '如（2026）浙0106民初1234号' },
  {
    field: 'unit_type',
    field_name: '受理机构类型',
    field_type: 'SELECT',
    option: [...toOptions('法院', '检察院', '公安机关', '仲裁委员会'), { value: 6, label: '行政机关' }],
  },
  { field: 'unit_name', field_name: '受理机构', field_type: 'LAW_ORG' },
  { field: 'unit_area', field_name: '所在地区', field_type: 'AREA' },
  { field: 'la_time', field_name: '立案日期', field_type: 'DATETIME' },
  { field: 'trial_time', field_name: '开庭时间', field_type: 'TIMESTAMP' },
  { field: 'sl_type', field_name: '审理程序', field_type: 'SELECT', option: toOptions('普通程序', '简易程序', '小额诉讼') },
  { field: 'cj_time', field_name: '裁判日期', field_type: 'DATETIME' },
  { field: 'trail', field_name: '审理结果', field_type: 'SELECT', option: toOptions('胜诉', '部分胜诉', '败诉', '调解', '撤诉') },
  { field: 'file_id', field_name: '受理文书', field_type: 'FILE' },
]
const fieldNamesByProcedure: Record<string, string[]> = {
  execution: ['anhao', 'unit_type', 'unit_name', 'unit_area', 'la_time', 'file_id'],
  arbitration: ['anhao', 'unit_name', 'unit_area', 'la_time', 'trial_time', 'cj_time', 'trail', 'file_id'],
  investigation: ['unit_type', 'unit_name', 'unit_area', 'la_time'],
  prosecution: ['anhao', 'unit_name', 'unit_area', 'la_time'],
  review: ['anhao', 'unit_name', 'unit_area', 'la_time', 'file_id'],
}

/** Form fields of a procedure: those in `fieldNamesByProcedure`, or all without an entry there. */
export const procedureFields = (process_code: string) =>
  courtFields.filter(({ field }) => fieldNamesByProcedure[process_code]?.includes(field) ?? true)

/** Every procedure with its place, and the fields of each by its code. */
export const processMap = (): ProcedureMap => ({
  type_process: procedures.map((it, index) => ({ ...it, index, have_judge: 1 })),
  fields_map: procedures.flatMap(({ process_code, type_id }) =>
    procedureFields(process_code).map((field) => ({
      ...field,
      process_codes: process_code,
      type_id,
      field_options: field.option ? JSON.stringify(field.option) : '',
    })),
  ),
})

const readers: Partial<Record<FieldType, (text: string) => string | number>> = {
  SELECT: (text) => (text ? readInteger(text) : ''),
  DATETIME: readDay,
  TIMESTAMP: readDateTime,
}
/** Reads the procedure's fields in a request as they are stored: choices as numbers. */
export const readProcedureValues = (process_code: string, data: FormFields): Record<string, string | number> =>
  Object.fromEntries(
    procedureFields(process_code).flatMap(({ field, field_type }) => {
      const text = data[field]
      return text === undefined ? [] : [[field, readers[field_type]?.(text) ?? text]]
    }),
  )

export const closingStates = ['判决', '调解', '撤诉', '裁定', '和解', '其他']

export const workerRoles: Record<number, { role_id: number; role_id_text: string }[]> = {
  1: [
    { role_id: 6, role_id_text: '案件主办' },
    { role_id: 7, role_id_text: '案件协办' },
  ],
  2: [
    { role_id: 8, role_id_text: '项目主办' },
    { role_id: 9, role_id_text: '项目协办' },
    { role_id: 26, role_id_text: '项目观察者' },
  ],
  3: [
    { role_id: 10, role_id_text: '跟进人' },
    { role_id: 27, role_id_text: '客户观察者' },
  ],
}
