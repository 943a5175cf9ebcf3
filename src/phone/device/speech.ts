import { toast } from '@/container'
import { answers, journal } from '@/phone/journal'
import { isNative } from '@/utils/native'

interface Listener {
  started(): void
  /** The whole text since the start, each time more of it is understood. */
  heard(text: string): void
  ended(): void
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

let stop: (() => unknown) | undefined

function rehearsed(sentences: string[], { started, heard, ended }: Listener) {
  started()
  let text = ''
  for (const sentence of sentences) heard((text += sentence))
  stop = ended
}

function startInBrowser(listener: Listener) {
  const { speech } = answers()
  journal.push({ service: 'speech' })
  if (speech) return rehearsed(speech, listener)
  const { SpeechRecognition, webkitSpeechRecognition } = window as never as Record<string, (new () => BrowserRecognition) | undefined>
  const Recognition = SpeechRecognition ?? webkitSpeechRecognition
  if (!Recognition) {
    listener.ended()
    return toast('当前浏览器不支持语音识别')
  }
  const recognition = Object.assign(new Recognition(), { lang: 'zh-CN', continuous: true })
  recognition.onstart = listener.started
  recognition.onresult = ({ results }) => {
    const sentences = Array.from(results).filter(({ isFinal }) => isFinal)
    if (sentences.length) listener.heard(sentences.map((it) => it[0]!.transcript).join(''))
  }
  recognition.onend = listener.ended
  recognition.start()
  stop = () => recognition.stop()
}

async function startOnPhone({ started, heard, ended }: Listener) {
  const { SpeechRecognition } = await import('@capgo/capacitor-speech-recognition')
  await SpeechRecognition.removeAllListeners()
  await SpeechRecognition.requestPermissions()
  await SpeechRecognition.addListener('partialResults', ({ accumulatedText, matches }) => {
    const text = accumulatedText ?? matches?.[0]
    if (text) heard(text)
  })
  await SpeechRecognition.addListener('listeningState', ({ state }) => {
    if (state === 'started') started()
    if (state === 'stopped') ended()
  })
  // While the button is held, a pause does not end the recognition.
  await SpeechRecognition.setPTTState({ held: true })
  stop = async () => {
    await SpeechRecognition.setPTTState({ held: false })
    await SpeechRecognition.stop()
  }
  await SpeechRecognition.start({ language: 'zh-CN', partialResults: true, continuousPTT: true, addPunctuation: true })
}

/** Listens until `stopSpeech`. Rejects when the phone has no speech recognition or the user refuses it. */
export const startSpeech = async (listener: Listener): Promise<void> => (isNative() ? startOnPhone(listener) : startInBrowser(listener))

export async function stopSpeech(): Promise<void> {
  const ending = stop
  stop = undefined
  await ending?.()
}
