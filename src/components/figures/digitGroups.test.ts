import { expect, test } from 'vitest'
import { digitGroups } from './digitGroups'

test.each([
  ['1492041.67', '1 492 041.67'],
  ['12345.123456', '12 345.123456'],
  ['1286500.00元', '1 286 500.00元'],
  ['2026年12月31日', '2026年12月31日'],
  ['9999.99', '9 999.99'],
  ['2000-15000元/件', '2 000-15 000元/件'],
  ['9999', '9 999'],
  ['0.1234567', '0.1234567'],
])('%s is shown as %s', (text, shown) => expect(digitGroups(text).join(' ')).toBe(shown))
