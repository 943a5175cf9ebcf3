// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { waitForTapEnd } from './finger'

test.each(['pointerup', 'pointercancel'])('waitForTapEnd waits for the %s of a tap and for the click after it', async (end) => {
  vi.useFakeTimers()
  const order: string[] = []
  dispatchEvent(new Event('pointerdown'))
  const reaction = waitForTapEnd().then(() => order.push('moves'))
  await vi.advanceTimersByTimeAsync(800)
  dispatchEvent(new Event(end))
  order.push('click')
  await vi.advanceTimersByTimeAsync(1)
  await reaction
  expect(order).toEqual(['click', 'moves'])
})
