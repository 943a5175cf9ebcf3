import { onScopeDispose, ref } from 'vue'
import { hideLoading, showLoading, toast } from '@/container'
import { startSpeech, stopSpeech } from '@/phone/device/speech'

/** Milliseconds after the release, so that the last word is still heard. */
const LAST_WORD_TIME = 1500

/** Listens while a button is held. Each press begins a new text; `onText` gets the whole text whenever it grows. */
export function useSpeech(onText: (text: string) => void) {
  const isRecording = ref(false)
  let isHeld = false
  /** From the start of a recognition until its end. */
  let isRunning = false
  let isEnding = false
  let text = ''
  let wholeText = ''
  /** The length of the text that belongs to former presses. */
  let previousLength = 0
  let startRequest = Promise.resolve()
  let stopTimer: ReturnType<typeof setTimeout> | undefined

  const listener = {
    onStart: () => void (isRecording.value = true),
    onText(newText: string) {
      wholeText = newText
      text = newText.slice(previousLength)
      if (text) onText(text)
    },
    onEnd() {
      const isPressedAgain = isHeld && isEnding
      clearTimeout(stopTimer)
      isRecording.value = isRunning = isEnding = false
      if (isPressedAgain) return start()
      hideLoading()
      if (!text) toast('没有识别到内容')
    },
  }

  function start() {
    isRunning = true
    text = wholeText = ''
    previousLength = 0
    startRequest = startSpeech(listener).catch(listener.onEnd)
  }

  function press() {
    if (isRecording.value) toast('操作太快~')
    isHeld = true
    showLoading('语音识别中...')
    clearTimeout(stopTimer)
    if (!isRunning) return start()
    // Recognition still runs: the text so far belongs to the former press.
    text = ''
    previousLength = wholeText.length
  }

  function release() {
    if (!isHeld) return
    isHeld = false
    hideLoading()
    stopTimer = setTimeout(() => {
      isEnding = true
      void startRequest.then(stopSpeech)
    }, LAST_WORD_TIME)
  }

  onScopeDispose(release)
  return { isRecording, press, release }
}
