import { clientMarks, clientStates } from '../../../src/domain/matters/clients.ts'
import { day, fen, list, type Readers, readWith, sex, text, whole } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import type { Client, Project } from '../matters.ts'
import { industries, pathTo, projectTypes } from './trees.ts'

const projectReaders: Readers<Project> = {
  p_num: text,
  pr_status: (given) => whole(given, { from: 1, to: 2 }) as 1 | 2,
  stage_text: text,
  from_text: text,
  start_time: day,
  end_time: day,
  funding: fen,
  c_amount: fen,
  w_fee: fen,
  fee_subject: text,
  charge_desc: text,
  fee_mark: text,
  mark: text,
  custom_tag: text,
}
const clientReaders: Readers<Client> = {
  c_num: text,
  mark: (given) => (whole(given) in clientMarks ? (whole(given) as 1) : refuse('客户标识有误')),
  type: (given) => (whole(given) in clientStates ? (whole(given) as 1) : refuse('合作状态有误')),
  degree: (given) => whole(given, { from: 1, to: 4 }),
  from_text: text,
  c_start_time: day,
  c_end_time: day,
  contact: text,
  card_num: text,
  address: text,
  legal_per: text,
  nation: text,
  sex,
  description: text,
  custom_tag: text,
}

/** Reads the project's fields in a request; others are left out. */
export function projectFields(data: Record<string, string>): Partial<Project> {
  const fields = readWith(projectReaders, data)
  if (data.pr_name !== undefined) fields.pr_name = data.pr_name.trim()
  if (data.pr_type) {
    const { titles } = pathTo(projectTypes, whole(data.pr_type)) ?? refuse('项目类型有误')
    Object.assign(fields, { pr_type: whole(data.pr_type), pr_type_text: titles.at(-1) })
  }
  return fields
}

/** Reads the client's fields in a request. `industry` is one id, or the ids of both levels. */
export function clientFields(data: Record<string, string>): Partial<Client> {
  // An empty choice does not change the stored one.
  const { type, degree, mark, ...others } = data
  const fields = readWith(clientReaders, { ...others, ...(type && { type }), ...(degree && { degree }), ...(mark && { mark }) })
  if (data.name !== undefined) fields.name = data.name.trim() || refuse('客户名称不可为空')
  if (data.industry) {
    const { ids, titles } = pathTo(industries, Number(list(data.industry).at(-1))) ?? refuse('所属行业有误')
    Object.assign(fields, { industry: ids.join(), industry_text: titles.join('-') })
  }
  return fields
}
