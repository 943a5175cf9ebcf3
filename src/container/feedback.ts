import { computed, reactive } from 'vue'

/** The toast and the loading indicator that `FeedbackLayer` shows over all pages. */
export const feedback = reactive({
  toast: { shown: false, text: '', icon: 'none' as ToastIcon, mask: false },
  loading: { shown: false, text: '' },
})

type ToastIcon = 'none' | 'success' | 'error'

let toastTimer = 0
export function toast(text: string, { icon = 'none' as ToastIcon, duration = 1500, mask = false } = {}) {
  clearTimeout(toastTimer)
  feedback.toast = { shown: true, text, icon, mask }
  toastTimer = window.setTimeout(() => (feedback.toast.shown = false), duration)
}

/** While true, only the back button can be tapped. */
export const isMasked = computed(() => feedback.loading.shown || (feedback.toast.shown && feedback.toast.mask))

export const showLoading = (text = '加载中') => (feedback.loading = { shown: true, text })
export const hideLoading = () => (feedback.loading.shown = false)

export interface ModalOptions {
  title?: string
  text: string
  confirm?: string
  /** false: there is no cancel button. */
  cancel?: string | false
  confirmColor?: string
  cancelColor?: string
}
export type ModalAnswer = 'confirm' | 'cancel' | 'dismiss'

export interface OpenModal extends ModalOptions {
  key: number
  shown: boolean
  answer(answer: ModalAnswer): void
  answered: Promise<ModalAnswer>
}
/** Only the first modal is shown; the others wait until it closes. */
export const modals = reactive<OpenModal[]>([])
let nextModal = 0

/**
 * Shows a dialog once the earlier ones are closed. A dialog with the same title and text as an open one is not shown again.
 * The phone's back key answers 'dismiss'.
 */
export function modal(options: ModalOptions): Promise<ModalAnswer> {
  const same = modals.find(({ shown, title, text }) => shown && title === options.title && text === options.text)
  // A repeated question comes from a double tap: 'dismiss' keeps its action from running twice.
  if (same) return options.cancel === false ? same.answered : Promise.resolve('dismiss')

  const key = nextModal++
  let resolve: (answer: ModalAnswer) => void
  const answered = new Promise<ModalAnswer>((settle) => (resolve = settle))
  function answer(given: ModalAnswer) {
    const open = modals.find((it) => it.key === key)
    if (open) open.shown = false
    resolve(given)
  }
  modals.push({ ...options, key, shown: true, answer, answered })
  return answered
}

let isLoading = false

/** The standard dialogs and the one loading indicator that requests share. */
export const Tip = {
  confirm: async (text: string) => (await modal({ text })) === 'confirm',

  async alertDialog<T extends object>(text: string, value = {} as T): Promise<T> {
    if ((await modal({ text, cancel: false })) === 'confirm') return value
    throw value
  },

  loading(title?: string) {
    if (isLoading) return
    isLoading = true
    showLoading(title)
  },

  loaded() {
    if (!isLoading) return
    isLoading = false
    hideLoading()
  },
}

/** The requests of the visible page that keep the loading indicator open. */
let waiting = { answers: 0 }

/** Shows the loading indicator until the last answer has come; a failure hides it at once. */
export function awaitAnswer(): (failed?: boolean) => void {
  const mine = waiting
  if (mine.answers <= 0) Tip.loading()
  mine.answers++
  return (failed = false) => {
    mine.answers--
    if (mine === waiting && (failed || mine.answers <= 0)) Tip.loaded()
  }
}

/** Runs when another page becomes visible: requests of the former page no longer show the loading indicator. */
export function stopWaiting() {
  waiting = { answers: 0 }
  isLoading = false
  hideLoading()
}
