import { expect, it } from 'vitest'
import { injuryCompensation } from './injury'

it.each([
  ['一级伤残', '0', '162000.00', '5400.00', '187000.00'],
  ['五级伤残', '90', '126000.00', '4200.00', '151000.00'],
  ['六级伤残', '0', '96000.00', '3600.00', '121000.00'],
  ['七级伤残', '0', '78000.00', '0.00', '103000.00'],
  ['十级伤残', '1', '42200.00', '0.00', '67200.00'],
  ['死亡', '30', '714320.00', '0.00', '739320.00'],
])('%s with %s days off', (level, day, compensation, allowance, total) => {
  expect(injuryCompensation({ level, day, pay: '6000', medicalFee: '20000', supportFee: '5000' })).toEqual({
    compensation,
    allowance,
    total,
  })
})
