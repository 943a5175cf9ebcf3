import { expect, test } from 'vitest'
import type { ProcedureField, ProcedureMap } from '../procedures'
import { procedureCards, type StoredProcedure } from './procedureCards'

const field = (name: string, field_type: string, process_codes: string, type_id: unknown = '1,2'): ProcedureField => ({
  field: name,
  field_name: `the ${name}`,
  field_type,
  process_codes,
  type_id,
})
const map: ProcedureMap = {
  type_process: [
    { process_code: 'first', process_name: '一审', index: 0, type_id: [1] },
    { process_code: 'second', process_name: '二审', index: 1, type_id: [1] },
  ],
  fields_map: [
    field('anhao', 'TEXT', 'first'),
    field('unit_type', 'SELECT', 'first'),
    field('file_id', 'FILE', 'first'),
    field('jail', 'TEXT', 'first', 4),
    field('unit_area', 'AREA', 'second'),
  ],
}
const procedure = (id: number, process_code: string, extraFields: object = {}): StoredProcedure => ({
  id,
  process_code,
  process_text: '',
  ...extraFields,
})
const undertaker = { id: 7, name: '徐文静', related_process_id: 3 }

test('the procedures of a case are listed in order, each with its own values and undertakers', () => {
  const process = [
    procedure(1, 'mediation'),
    procedure(2, 'second', { unit_area: '330000,330100', unit_area_text: '浙江-杭州' }),
    procedure(3, 'first', { anhao: '甲', unit_type: 1, unit_type_text: '法院', file_id: '4,5' }),
    procedure(4, 'first', { anhao: '乙' }),
  ]
  const cards = procedureCards({ process, judge: [undertaker] }, map, 1)
  expect(cards.map(({ id, facts, undertakers }) => [id, facts.map(({ value }) => value), undertakers.length])).toEqual([
    [3, ['甲', '法院'], 1],
    [4, ['乙', ''], 0],
    [2, ['浙江-杭州'], 0],
    [1, [], 0],
  ])
})
