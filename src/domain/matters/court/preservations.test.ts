import { expect, it } from 'vitest'
import { sealTerm } from './preservations'

it.each([
  [1, '2024-03-15', '2025-03-15', '2025-02-13'],
  [7, '2024-02-29', '2027-02-28', '2027-01-29'],
  [3, '2024-01-10', '2027-01-10', '2026-12-11'],
  [4, '2024-02-29', '2026-02-28', '2026-01-29'],
  [99, '2025-01-01', '2027-01-01', '2026-12-02'],
])('a preservation of property %i from %s ends on %s, with a reminder on %s', (kind, sealed, cf_d_date, remind_date) => {
  expect(sealTerm(kind, sealed)).toEqual({ cf_d_date, remind_date })
})
