import { onUnmounted, ref } from 'vue'
import { type Envelope, onRequestDropped } from '@/api'
import type { SignInAnswer } from '@/session'

/** Sends one registration at a time; another may follow a second after the answer. */
export function useRegistration(onAnswer: (answer: Envelope<SignInAnswer>) => unknown) {
  const isSubmitting = ref(false)
  let isBlocked = false
  let timer = 0
  onUnmounted(() => clearTimeout(timer))
  onRequestDropped(() => (isBlocked = isSubmitting.value = false))

  async function register(send: () => Promise<Envelope<SignInAnswer>>) {
    if (isBlocked) return
    isBlocked = true
    isSubmitting.value = true
    try {
      const answer = await send()
      isSubmitting.value = false
      await onAnswer(answer)
    } catch {
      // The request itself has shown its error.
    } finally {
      isSubmitting.value = false
      timer = window.setTimeout(() => (isBlocked = false), 1000)
    }
  }
  return { register, isSubmitting }
}
