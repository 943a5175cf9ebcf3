import { describe, expect, it } from 'vitest'
import { hearingTitle, type ProcedureField, procedureData, toAuthorityQuery, toProcedureSection } from './procedures'

const field = (name: string, field_type: string): ProcedureField => ({
  field: name,
  field_name: name,
  field_type,
  process_codes: 'first',
  type_id: 1,
})
const procedure = {
  code: 'first',
  name: '一审',
  fields: [field('unit_type', 'SELECT'), field('unit_area', 'AREA'), field('trial_time', 'TIMESTAMP'), field('file_id', 'FILE')],
}

it('a stored procedure is sent back unchanged, also the fields without a control', () => {
  const storedProcedure = {
    id: 7,
    process_code: 'first',
    unit_type: 0,
    unit_type_text: '其他',
    unit_area: null,
    trial_time: '2026-03-05 09:00',
    file_id: 9,
  }
  const section = toProcedureSection(procedure, storedProcedure)
  expect(section.texts.unit_type).toBe('其他')
  expect(procedureData([section])).toEqual([
    { process_code: 'first', unit_type: 0, unit_area: '', trial_time: '2026-03-05 09:00', file_id: 9 },
  ])
})

describe('authorities', () => {
  const requestedCategory = (unit_type: unknown, fields = procedure.fields) =>
    toAuthorityQuery(toProcedureSection({ ...procedure, fields }, { unit_type, unit_area: '330000,330100' }))?.category

  it.each([
    [1, 1],
    ['2', 2],
    [3, 3],
    [4, 12],
    [5, 1],
    [6, 5],
    ['', 1],
  ])('of kind %j are requested with the category %i', (unit_type, category) => {
    expect(requestedCategory(unit_type)).toBe(category)
  })
  it('are requested without a category if the procedure has no kind, and not at all without an area', () => {
    expect(requestedCategory(1, procedure.fields.slice(1))).toBe('')
    expect(toAuthorityQuery(toProcedureSection(procedure, {}))).toBeUndefined()
  })
})

it.each([
  ['甲诉乙', '开庭-甲诉乙'],
  ['', '开庭'],
  ['案'.repeat(40), `开庭-${'案'.repeat(27)}`],
])('the hearing of "%s" is called "%s"', (name, title) => {
  expect(hearingTitle(name)).toBe(title)
})
