import { expect, test } from 'vitest'
import { itemColours, readColour } from './colours'

test('a colour is read only if it is complete and valid', () => {
  expect(readColour(JSON.stringify(itemColours[2]))).toEqual({ bg: '#E6F0FF', text: '#0A6CFF' })
  const invalidTexts = [
    '',
    'x',
    'null',
    '[]',
    '{"bg":"#E6F0FF"}',
    '{"bg":"red","text":"#0A6CFF"}',
    '{"bg":"#fff;position:fixed","text":"#0A6CFF"}',
  ]
  for (const text of invalidTexts) expect(readColour(text)).toBeUndefined()
})
