import { onScopeDispose, ref } from 'vue'
import { hideLoading, showLoading, toast } from '@/container'
import { startSpeech, stopSpeech } from '@/phone/device/speech'

/** Milliseconds after the release, so that the last word is still heard. */
const LAST_WORD = 1500

/** Listens while a button is held. Each press begins a new text; `heard` gets the whole text whenever it grows. */
export function useSpeech(heard: (text: string) => void) {
  const recording = ref(false)
  let held = false
  /** From the start of a recognition until its end. */
  let running = false
  let ending = false
  let text = ''
  let all = ''
  /** The length of the text that belongs to former presses. */
  let former = 0
  let starting = Promise.resolve()
  let stopping: ReturnType<typeof setTimeout> | undefined

  const listener = {
    started: () => void (recording.value = true),
    heard(whole: string) {
      all = whole
      text = whole.slice(former)
      if (text) heard(text)
    },
    ended() {
      const pressedAgain = held && ending
      clearTimeout(stopping)
      recording.value = running = ending = false
      if (pressedAgain) return start()
      hideLoading()
      if (!text) toast('没有识别到内容')
    },
  }

  function start() {
    running = true
    text = all = ''
    former = 0
    starting = startSpeech(listener).catch(listener.ended)
  }

  function press() {
    if (recording.value) toast('操作太快~')
    held = true
    showLoading('语音识别中...')
    clearTimeout(stopping)
    if (!running) return start()
    // Recognition still runs: the text so far belongs to the former press.
    text = ''
    former = all.length
  }

  function release() {
    if (!held) return
    held = false
    hideLoading()
    stopping = setTimeout(() => {
      ending = true
      void starting.then(stopSpeech)
    }, LAST_WORD)
  }

  onScopeDispose(release)
  return { recording, press, release }
}
