import { expect, it } from 'vitest'
import { mortgageCosts, toLoan } from './mortgage'

it.each([
  ['at the full rate', [toLoan('100', '4.9', '100')], ['492041.67', '1492041.67'], ['6544.44', '570665.72', '1570665.72']],
  ['at 85 per cent of it', [toLoan('100', '4.9', '85')], ['418235.42', '1418235.42'], ['6147.10', '475303.89', '1475303.89']],
  ['of two parts', [toLoan('60', '3.25'), toLoan('40', '4.9', '100')], ['392629.17', '1392629.17'], ['6020.95', '445028.19', '1445028.19']],
  ['without interest', [toLoan('100', '0')], ['0.00', '1000000.00'], ['4166.67', '0.00', '1000000.00']],
  ['with all interest remitted', [toLoan('100', '4.9', '0')], ['0.00', '1000000.00'], ['4166.67', '0.00', '1000000.00']],
])('a loan %s over 20 years', (_, loans, [fallingInterest, fallingTotal], [monthly, interest, total]) => {
  expect(mortgageCosts(loans, '240')).toEqual({
    equalPrincipal: { interest: fallingInterest, total: fallingTotal },
    equalInstalment: { monthly, interest, total },
  })
})
