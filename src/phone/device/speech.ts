import { toast } from '@/container'
import { journal, simulatedAnswers } from '@/phone/journal'
import { isNative } from '@/utils/native'

interface SpeechListener {
  onStart(): void
  /** The whole text since the start, each time more of it is understood. */
  onText(text: string): void
  onEnd(): void
}

/** The part of the browser's `SpeechRecognition` that is used here. */
interface BrowserRecognition {
  lang: string
  continuous: boolean
  onstart: () => void
  onresult: (event: { results: ArrayLike<ArrayLike<{ transcript: string }> & { isFinal: boolean }> }) => void
  onend: () => void
  start(): void
  stop(): void
}

let stopRecognition: (() => unknown) | undefined

function simulateSpeech(sentences: string[], { onStart, onText, onEnd }: SpeechListener) {
  onStart()
  let text = ''
  for (const sentence of sentences) onText((text += sentence))
  stopRecognition = onEnd
}

function startInBrowser(listener: SpeechListener) {
  const { speech } = simulatedAnswers()
  journal.push({ service: 'speech' })
  if (speech) return simulateSpeech(speech, listener)
  const { SpeechRecognition, webkitSpeechRecognition } = window as never as Record<string, (new () => BrowserRecognition) | undefined>
  const Recognition = SpeechRecognition ?? webkitSpeechRecognition
  if (!Recognition) {
    listener.onEnd()
    return toast('当前浏览器不支持语音识别')
  }
  const recognition = Object.assign(new Recognition(), { lang: 'zh-CN', continuous: true })
  recognition.onstart = listener.onStart
  recognition.onresult = ({ results }) => {
    const sentences = Array.from(results).filter(({ isFinal }) => isFinal)
    if (sentences.length) listener.onText(sentences.map((it) => it[0]!.transcript).join(''))
  }
  recognition.onend = listener.onEnd
  recognition.start()
  stopRecognition = () => recognition.stop()
}

async function startOnPhone({ onStart, onText, onEnd }: SpeechListener) {
  const { SpeechRecognition } = await import('@capgo/capacitor-speech-recognition')
  await SpeechRecognition.removeAllListeners()
  await SpeechRecognition.requestPermissions()
  await SpeechRecognition.addListener('partialResults', ({ accumulatedText, accumulated, isRestarting, matches }) => {
    // `accumulated` ends at the last pause. At the pause itself it includes `matches`.
    const latest = isRestarting ? undefined : matches?.[0]
    const text = accumulatedText ?? [accumulated, latest].filter(Boolean).join(' ')
    if (text) onText(text)
  })
  await SpeechRecognition.addListener('listeningState', ({ state }) => {
    if (state === 'started') onStart()
    if (state === 'stopped') onEnd()
  })
  // While the button is held, a pause does not end the recognition.
  await SpeechRecognition.setPTTState({ held: true })
  stopRecognition = async () => {
    await SpeechRecognition.setPTTState({ held: false })
    await SpeechRecognition.stop()
  }
  await SpeechRecognition.start({ language: 'zh-CN', partialResults: true, continuousPTT: true, addPunctuation: true })
}

/** Listens until `stopSpeech`. Rejects when the phone has no speech recognition or the user refuses it. */
export const startSpeech = async (listener: SpeechListener): Promise<void> =>
  isNative() ? startOnPhone(listener) : startInBrowser(listener)

export async function stopSpeech(): Promise<void> {
  const stopCurrent = stopRecognition
  stopRecognition = undefined
  await stopCurrent?.()
}
