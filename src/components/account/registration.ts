import { onUnmounted, ref } from 'vue'
import { type Envelope, onRequestDropped } from '@/api'
import type { SignInAnswer } from '@/session'

/** Sends one registration at a time; another may follow a second after the answer. */
export function useRegistration(registered: (answer: Envelope<SignInAnswer>) => unknown) {
  const submitting = ref(false)
  let resting = false
  let timer = 0
  onUnmounted(() => clearTimeout(timer))
  onRequestDropped(() => (resting = submitting.value = false))

  async function register(send: () => Promise<Envelope<SignInAnswer>>) {
    if (resting) return
    resting = true
    submitting.value = true
    try {
      const answer = await send()
      submitting.value = false
      await registered(answer)
    } catch {
      // The request itself has shown its error.
    } finally {
      submitting.value = false
      timer = window.setTimeout(() => (resting = false), 1000)
    }
  }
  return { register, submitting }
}
