import { describe, expect, it } from 'vitest'
import { acceptanceRules, acceptanceTypes, applicationRules, applicationTypes } from '@/data/court-fees'
import { acceptanceFee, applicationFee, type CourtFee } from './court'

/** Each step as the page shows it; "-" for an undefined step. */
const stepTexts = ({ steps }: CourtFee) => steps?.map((step) => (step ? `${step.formula} = ${step.value}` : '-'))

describe('acceptanceFee', () => {
  it.each([
    ['5', '0', '50.00元', '25.00元'],
    ['5', '10000', '50.00元', '25.00元'],
    ['5', '10001', '50.02元', '25.01元'],
    ['5', '1000000', '13800.00元', '6900.00元'],
    ['5', '30000000', '191800.00元', '95900.00元'],
    ['1', '200000', '50.00元-300.00元', '25.00元-150.00元'],
    ['1', '300000', '550.00元-800.00元', '275.00元-400.00元'],
    ['2', '50000', '100.00元-500.00元', '50.00元-250.00元'],
    ['2', '80000', '400.00元-800.00元', '200.00元-400.00元'],
    ['2', '100000', '600.00元-1000.00元', '300.00元-500.00元'],
    ['2', '200000', '1100.00元-1500.00元', '550.00元-750.00元'],
    ['3', '10000', '500.00元-1000.00元', '250.00元-500.00元'],
    ['3', '20000', '300.00元', '150.00元'],
    ['6', '', '10.00元', '5.00元'],
    ['9', '', '50.00元-100.00元', '25.00元-50.00元'],
  ])('kind %s with %s costs %s, halved %s', (kind, amount, total, halvedTotal) =>
    expect(acceptanceFee(kind, amount)).toMatchObject({ total, halvedTotal }),
  )

  it.each([
    ['5', '10000', []],
    [
      '5',
      '250000',
      ['(10000-0)*0.005 = 50.00', '(100000-10000)*0.025 = 2250.00', '(200000-100000)*0.02 = 2000.00', '(250000-200000)*0.015 = 750.00'],
    ],
    ['1', '200000', ['-']],
    ['1', '250000.5', ['-', '(250000.5-200000)*0.005 = 250.0025']],
    ['2', '80000', ['-', '(80000-50000)*0.01 = 300']],
    ['2', '200000', ['-', '(100000-50000)*0.01 = 500', '(200000-100000)*0.005 = 500']],
    ['3', '8000', []],
    ['4', '', undefined],
  ])('kind %s with %s is explained by %j', (kind, amount, steps) => expect(stepTexts(acceptanceFee(kind, amount))).toEqual(steps))
})

describe('applicationFee', () => {
  it.each([
    ['1', '0', '50.00元-500.00元'],
    ['1', '10000', '50.00元'],
    ['1', '20000', '200.00'],
    ['1', '500000', '7400.00'],
    ['1', '1000000', '12400.00'],
    ['1', '5000000', '52400.00'],
    ['1', '10000000', '77400.00'],
    ['1', '30000000', '97400.00'],
    ['2', '1000', '30.00元'],
    ['2', '50000', '520.00'],
    ['2', '100000', '1020.00'],
    ['2', '500000', '3020.00'],
    ['2', '1000000', '5000.00'],
    ['3', '10000', '16.67元'],
    ['3', '1000000.9', '4600.00元'],
    ['5', '', '400.00元'],
    ['6', '1000000', '6900.00'],
    ['6', '200000000', '300000.00'],
    ['10', '', '1000.00元'],
  ])('kind %s with %s costs %s', (kind, amount, total) => expect(applicationFee(kind, amount).total).toBe(total))

  it.each([
    ['1', '0', undefined],
    [
      '1',
      '30000000',
      [
        '-',
        '(500000-10000)*0.015 = 7350',
        '(5000000-500000)*0.01 = 45000',
        '(10000000-5000000)*0.005 = 25000',
        '(30000000-10000000)*0.001 = 20000',
      ],
    ],
    ['2', '1000000', ['-', '(100000-1000)*0.01 = 990', '(1000000-100000)*0.005 = 4500']],
    ['3', '20000.7', ['(10000-0)*0.005 = 50.00', '(20000-10000)*0.025 = 250.00']],
  ])('kind %s with %s is explained by %j', (kind, amount, steps) => expect(stepTexts(applicationFee(kind, amount))).toEqual(steps))

  it.each([
    ['500000', undefined],
    ['896000', '当事人申请保全措施交纳的费用最多不超过5000元。'],
    ['1000000', '当事人申请保全措施交纳的费用最多不超过5000元。'],
  ])('tells that preservation of %s is capped: %s', (amount, tip) => expect(applicationFee('2', amount).steps?.[2]?.tip).toBe(tip))
})

it.each([
  ['lawsuit', acceptanceTypes, acceptanceRules, acceptanceFee],
  ['application', applicationTypes, applicationRules, applicationFee],
])('every kind of %s has a fee and a rule for each of its steps', (_, types, rules, fee) => {
  const kinds = types.flatMap(({ value, children }) => children.map((child) => child.value || value))
  expect(kinds.sort()).toEqual(Object.keys(rules).sort())
  for (const kind of kinds) {
    const { total, steps } = fee(kind, '999999999')
    expect(total).toMatch(/\d\.\d\d/)
    if (steps) expect(steps).toHaveLength(rules[kind]!.rules.length)
  }
})
