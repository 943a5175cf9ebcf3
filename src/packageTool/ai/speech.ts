import { onScopeDispose, ref } from 'vue'
import { hideLoading, showLoading, toast } from '@/container'
import { startSpeech, stopSpeech } from '@/phone/speech'

/** Milliseconds after the release, so that the last word is still heard. */
const LAST_WORD = 1500

/** Listens while a button is held. Each press begins a new text, which is told whole each time more of it is understood. */
export function useSpeech(heard: (text: string) => void) {
  const recording = ref(false)
  let held = false
  /** From the start of a recognition until its end. */
  let running = false
  let ending = false
  let text = ''
  let all = ''
  /** So many characters were heard before the button was pressed again. */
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
    // It still listens: what it has heard so far belongs to the last press.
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
