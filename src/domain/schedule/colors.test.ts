import { expect, test } from 'vitest'
import { itemColors, readColor } from './colors'

test('only colours are colours', () => {
  expect(readColor(JSON.stringify(itemColors[2]))).toEqual({ bg: '#E6F0FF', text: '#0A6CFF' })
  const invalidTexts = [
    '',
    'x',
    'null',
    '[]',
    '{"bg":"#E6F0FF"}',
    '{"bg":"red","text":"#0A6CFF"}',
    '{"bg":"#fff;position:fixed","text":"#0A6CFF"}',
  ]
  for (const text of invalidTexts) expect(readColor(text)).toBeUndefined()
})
