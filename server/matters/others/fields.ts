import { clientMarks, clientStates } from '../../../src/domain/matters/clients.ts'
import { type FieldReaders, readDay, readFen, readFields, readInteger, readList, readSex, readText } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import type { Client, Project, ServerField } from '../matters.ts'
import { industries, pathTo, projectTypes } from './trees.ts'

type OtherProjectField = 'pr_code' | 'pr_name' | 'pr_type' | 'pr_type_text' | 'degree' | 'cl_id'
const projectReaders: FieldReaders<Omit<Project, ServerField | OtherProjectField>> = {
  p_num: readText,
  pr_status: (text) => readInteger(text, { from: 1, to: 2 }) as 1 | 2,
  stage_text: readText,
  from_text: readText,
  start_time: readDay,
  end_time: readDay,
  funding: readFen,
  c_amount: readFen,
  w_fee: readFen,
  fee_subject: readText,
  charge_desc: readText,
  fee_mark: readText,
  mark: readText,
  custom_tag: readText,
}
type OtherClientField = 'code' | 'name' | 'industry' | 'industry_text' | 'w_fee' | 'fee_subject' | 'charge_desc' | 'fee_mark'
const clientReaders: FieldReaders<Omit<Client, ServerField | OtherClientField>> = {
  c_num: readText,
  mark: (text) => (readInteger(text) in clientMarks ? (readInteger(text) as 1) : refuse('客户标识有误')),
  type: (text) => (readInteger(text) in clientStates ? (readInteger(text) as 1) : refuse('合作状态有误')),
  degree: (text) => readInteger(text, { from: 1, to: 4 }),
  from_text: readText,
  c_start_time: readDay,
  c_end_time: readDay,
  contact: readText,
  card_num: readText,
  address: readText,
  legal_per: readText,
  nation: readText,
  sex: readSex,
  description: readText,
  custom_tag: readText,
}

/** Reads the project's fields in a request; others are left out. */
export function readProjectFields(data: Record<string, string>): Partial<Project> {
  const fields: Partial<Project> = readFields(projectReaders, data)
  if (data.pr_name !== undefined) fields.pr_name = data.pr_name.trim()
  if (data.pr_type) {
    const { titles } = pathTo(projectTypes, readInteger(data.pr_type)) ?? refuse('项目类型有误')
    Object.assign(fields, { pr_type: readInteger(data.pr_type), pr_type_text: titles.at(-1) })
  }
  return fields
}

/** Reads the client's fields in a request. `industry` is one id, or the ids of both levels. */
export function readClientFields(data: Record<string, string>): Partial<Client> {
  // An empty choice does not change the stored one.
  const { type, degree, mark, ...otherValues } = data
  const fields: Partial<Client> = readFields(clientReaders, {
    ...otherValues,
    ...(type && { type }),
    ...(degree && { degree }),
    ...(mark && { mark }),
  })
  if (data.name !== undefined) fields.name = data.name.trim() || refuse('客户名称不可为空')
  if (data.industry) {
    const { ids, titles } = pathTo(industries, Number(readList(data.industry).at(-1))) ?? refuse('所属行业有误')
    Object.assign(fields, { industry: ids.join(), industry_text: titles.join('-') })
  }
  return fields
}
