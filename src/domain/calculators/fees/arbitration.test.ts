import { expect, it } from 'vitest'
import { arbitrationFee } from './arbitration'

it.each([
  ['0', '40 - 100元'],
  ['1000', '40 - 100元'],
  ['1001', '40.04 - 100.05元'],
  ['1234.56', '49.3824 - 111.728元'],
  ['60000', '2300 - 2950元'],
  ['123456', '3969.12 - 5253.68元'],
  ['1000000', '11000 - 18550元'],
  ['2000000', '13500 - 23550元'],
  ['12345678.9', '39364.19725 - 75278.3945元'],
])('an arbitration about %s costs %s', (amount, fee) => expect(arbitrationFee(amount)).toBe(fee))
