import { expect, test } from 'vitest'
import { firmTime } from '@/domain/time/clock'
import { emptyCard, readCardCode, truncateText } from './cards'
import { cardPoster, POSTER, sayings } from './poster'
import { addTypedTag, tagLabel, toTagSelection, withToggledTag } from './tags'

test.each([
  [{ code: 'a', scene: 'b&1' }, 'a'],
  [{ scene: 'abc&1' }, 'abc'],
  [{ code: '', scene: 'abc%' }, 'abc%'],
  [{}, ''],
])('the query %o opens the card with the code "%s"', (query, code) => expect(readCardCode(query)).toBe(code))

test('a text of exactly the maximum length is not truncated', () => {
  expect([truncateText('一二三', 3), truncateText('一二三四', 3)]).toEqual(['一二三', '一二三...'])
})

test('typed tags come first, and at most five tags are selected', () => {
  const initialTags = toTagSelection('甲,金融,乙')
  expect(initialTags.names).toEqual(['乙', '甲', '金融'])
  expect(initialTags.chips.slice(0, 3).map(({ name, on }) => [name, on])).toEqual([
    ['乙', true],
    ['甲', true],
    ['金融', true],
  ])
  const fullTags = addTypedTag(withToggledTag(initialTags, 3)!, '丙')
  expect([fullTags.names, tagLabel(fullTags.names)]).toEqual([['丙', '乙', '甲', '金融', '公司商事'], '丙等'])
  const unselectedIndex = fullTags.chips.findIndex(({ on }) => !on)
  expect(withToggledTag(fullTags, unselectedIndex)).toBeUndefined()
  const extendedTags = addTypedTag(fullTags, '丁')
  expect([extendedTags.names, extendedTags.chips[0]]).toEqual([fullTags.names, { name: '丁', on: false }])
  expect(withToggledTag(fullTags, 0)!.names).toEqual(['乙', '甲', '金融', '公司商事'])
  expect([tagLabel([]), tagLabel(['甲'])]).toEqual(['', '甲'])
})

test('the picture of a card has room for long names and tags', () => {
  const measureText = (text: string, size: number) => [...text].length * size
  const card = { ...emptyCard(), name: '欧'.repeat(20), job: '高级合伙人兼诉讼部主任', address: '路'.repeat(60), mobile: '13800000001' }
  const { texts, tags } = cardPoster(card, Array(5).fill('工程能源与资源和基建'), firmTime('2026-01-04'), sayings[24]!, measureText)
  for (const { text, x, size } of texts) expect(x + measureText(text, size), text).toBeLessThanOrEqual(POSTER.width - 40)
  expect(texts.map(({ text }) => text)).toEqual(expect.arrayContaining([card.name, card.job, `${card.name}专属`]))
  expect(tags.map(({ x, y }) => [x, y])).toEqual([
    [175, 1412],
    [635, 1412],
    [175, 1500],
    [635, 1500],
  ])
  expect(texts.map(({ text }) => text)).toEqual(expect.arrayContaining(['4', 'January', 'Sunday', '小程序码']))
  expect(
    sayings
      .map(({ length }) => length)
      .sort()
      .join(''),
  ).toBe(`${'1'.repeat(11)}${'2'.repeat(13)}33`)
})
