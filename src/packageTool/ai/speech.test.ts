// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { feedback } from '@/container/feedback'
import { startSpeech, stopSpeech } from '@/phone/device/speech'
import { useSpeech } from './speech'

vi.mock('@/phone/device/speech')
const recognition = () => vi.mocked(startSpeech).mock.lastCall![0]
const countStarts = () => vi.mocked(startSpeech).mock.calls.length
const tick = (ms: number) => vi.advanceTimersByTimeAsync(ms)

const texts: string[] = []
let scope: EffectScope
let speech: ReturnType<typeof useSpeech>
vi.useFakeTimers()
beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(startSpeech).mockResolvedValue()
  texts.length = 0
  scope = effectScope()
  speech = scope.run(() => useSpeech((text) => texts.push(text)))!
})
afterEach(() => scope.stop())

it('goes on listening when the button is pressed again soon, and reports only new text', async () => {
  speech.press()
  recognition().onStart()
  recognition().onText('明天开庭。')
  speech.release()
  await tick(1000)
  speech.press()
  await tick(2000)
  expect(stopSpeech).not.toHaveBeenCalled()
  recognition().onText('明天开庭。带上原件。')
  expect([texts, countStarts()]).toEqual([['明天开庭。', '带上原件。'], 1])
  speech.release()
  await tick(1500)
  expect(stopSpeech).toHaveBeenCalledOnce()
})

it('begins anew when the last recognition was ending already', async () => {
  speech.press()
  speech.release()
  await tick(1500)
  speech.press()
  recognition().onEnd()
  expect([countStarts(), feedback.loading.isVisible]).toEqual([2, true])
})

it('treats a recognition that cannot start like one without words', async () => {
  vi.mocked(startSpeech).mockRejectedValue(new Error('refused'))
  speech.press()
  await tick(0)
  expect([feedback.loading.isVisible, feedback.toast.text, speech.isRecording.value]).toEqual([false, '没有识别到内容', false])
  speech.press()
  expect(countStarts()).toBe(2)
})
