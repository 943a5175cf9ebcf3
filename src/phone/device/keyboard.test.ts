import { afterEach, expect, test, vi } from 'vitest'
import { onKeyboardHeight } from './keyboard'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['no keyboard', { height: 700, offsetTop: 0, scale: 1 }, 0],
  ['a keyboard of 300 px', { height: 400, offsetTop: 0, scale: 1 }, 300],
  ['an iPhone that keeps the page 250 px higher', { height: 400, offsetTop: 250, scale: 1 }, 50],
  ['a page that is zoomed in', { height: 350, offsetTop: 100, scale: 2 }, 0],
])('%s', (_, values, covered) => {
  const view = Object.assign(new EventTarget(), values)
  vi.stubGlobal('window', { visualViewport: view })
  vi.stubGlobal('innerHeight', 700)
  vi.stubGlobal('scrollTo', vi.fn())
  const listener = vi.fn()
  const stop = onKeyboardHeight(listener, () => true)
  view.dispatchEvent(new Event('scroll'))
  expect(listener).toHaveBeenLastCalledWith(covered)
  stop()
  view.dispatchEvent(new Event('resize'))
  expect(listener).toHaveBeenCalledOnce()
})

test('moves the page back in Safari only while it is in front', () => {
  const view = Object.assign(new EventTarget(), { height: 400, offsetTop: 250, scale: 1 })
  vi.stubGlobal('window', { visualViewport: view })
  vi.stubGlobal('innerHeight', 700)
  const scrollTo = vi.fn()
  vi.stubGlobal('scrollTo', scrollTo)
  let isVisible = false
  onKeyboardHeight(vi.fn(), () => isVisible)
  view.dispatchEvent(new Event('scroll'))
  expect(scrollTo).not.toHaveBeenCalled()
  isVisible = true
  view.dispatchEvent(new Event('scroll'))
  expect(scrollTo).toHaveBeenCalledWith(0, 0)
})
