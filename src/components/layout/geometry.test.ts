import { expect, it } from 'vitest'
import { barHeights, headerHeights, rowOffset, type Screen, staysOpen, toPixels, topBarHeights, toRpx } from './geometry'

const android: Screen = { platform: 'android', windowWidth: 360, windowHeight: 700, screenHeight: 780, statusBarHeight: 24 }

it('converts to whole pixels and back', () => {
  const screen = { windowWidth: 375 }
  expect([toPixels(135, screen), toPixels(64, screen), toRpx(67, screen)]).toEqual([67, 32, 134])
})

it.each([
  ['a phone', {}, { topHeight: 44, blankHeight: 31, headerHeight: 75, barHeight: 24, gap: 8 }],
  ['an iPhone', { platform: 'ios', statusBarHeight: 47 }, { topHeight: 36, blankHeight: 50, headerHeight: 94, barHeight: 47, gap: 4 }],
  ['a phone that does not tell its status bar', { statusBarHeight: 0 }, { blankHeight: 68, barHeight: 60 }],
  ['a browser', { statusBarHeight: 0, screenHeight: 700 }, { blankHeight: 7, headerHeight: 51, barHeight: 0 }],
] as const)('measures the header of %s', (_, screen, heights) => {
  const measured = { ...android, ...screen }
  expect({ ...headerHeights(measured), ...barHeights(measured) }).toMatchObject(heights)
})

it.each([
  ['a phone', {}, { gap: 8, blankHeight: 32, topHeight: 72 }],
  ['an iPhone', { platform: 'ios', statusBarHeight: 47 }, { gap: 4, blankHeight: 51, topHeight: 87 }],
  ['a browser', { statusBarHeight: 0, screenHeight: 700 }, { blankHeight: 8, topHeight: 48 }],
] as const)('a page’s own bar ends where its list begins on %s', (_, screen, heights) =>
  expect(topBarHeights({ ...android, ...screen })).toMatchObject(heights),
)

it.each([
  ['a closed row to the right', 40, false, 0, false],
  ['a closed row a little to the left', -33, false, -33, false],
  ['a closed row more than half way', -34, false, -34, true],
  ['a closed row too far', -200, false, -67, true],
  ['an open row to the left', -40, true, -67, true],
  ['an open row to the right', 20, true, -47, false],
  ['an open row too far', 90, true, 0, false],
])('swipes %s', (_, moved, isOpen, offset, opens) => {
  expect([rowOffset(moved, 67, isOpen), staysOpen(moved, 67, isOpen)]).toEqual([offset, opens])
})
