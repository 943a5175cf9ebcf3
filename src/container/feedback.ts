import { computed, reactive } from 'vue'

/** What the feedback layer over all pages shows now. */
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

/** Only the way back can be tapped. */
export const isMasked = computed(() => feedback.loading.shown || (feedback.toast.shown && feedback.toast.mask))

export const showLoading = (text = '加载中') => (feedback.loading = { shown: true, text })
export const hideLoading = () => (feedback.loading.shown = false)

export interface ModalOptions {
  title?: string
  text: string
  confirm?: string
  /** false: the only way on is to confirm. */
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
/** The first one is on the screen, the others wait for it. */
export const modals = reactive<OpenModal[]>([])
let nextModal = 0

/**
 * Asks or tells the user something, one thing after the other and the same only once.
 * The phone's back key dismisses it, which is an answer of its own.
 */
export function modal(options: ModalOptions): Promise<ModalAnswer> {
  const same = modals.find(({ shown, title, text }) => shown && title === options.title && text === options.text)
  // A question that is asked twice is a double tap: what it asks about must not be done twice.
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

/** How many answers the user waits for on the visible page. */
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

/** Who looks at another page waits for nothing more on the former one. */
export function stopWaiting() {
  waiting = { answers: 0 }
  isLoading = false
  hideLoading()
}
