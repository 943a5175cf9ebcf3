import { computed, reactive } from 'vue'

/** The toast and the loading indicator that `FeedbackLayer` shows over all pages. */
export const feedback = reactive({
  toast: { isVisible: false, text: '', icon: 'none' as ToastIcon, mask: false },
  loading: { isVisible: false, text: '' },
})

type ToastIcon = 'none' | 'success' | 'error'

let toastTimer = 0
export function toast(text: string, { icon = 'none' as ToastIcon, duration = 1500, mask = false } = {}) {
  clearTimeout(toastTimer)
  feedback.toast = { isVisible: true, text, icon, mask }
  toastTimer = window.setTimeout(() => (feedback.toast.isVisible = false), duration)
}

/** While true, only the back button can be tapped. */
export const isMasked = computed(() => feedback.loading.isVisible || (feedback.toast.isVisible && feedback.toast.mask))

export const showLoading = (text = '加载中') => (feedback.loading = { isVisible: true, text })
export const hideLoading = () => (feedback.loading.isVisible = false)

export interface ModalOptions {
  title?: string
  text: string
  confirm?: string
  /** false: there is no cancel button. */
  cancel?: string | false
  confirmColour?: string
  cancelColour?: string
}
export type ModalAnswer = 'confirm' | 'cancel' | 'dismiss'

export interface OpenModal extends ModalOptions {
  key: number
  isVisible: boolean
  answer(answer: ModalAnswer): void
  result: Promise<ModalAnswer>
}
/** Only the first modal is shown; the others wait until it closes. */
export const modals = reactive<OpenModal[]>([])
let nextModalKey = 0

/**
 * Shows a dialog once the earlier ones are closed. A dialog with the same title and text as an open one is not shown again.
 * The phone's back key answers 'dismiss'.
 */
export function modal(options: ModalOptions): Promise<ModalAnswer> {
  const duplicate = modals.find(({ isVisible, title, text }) => isVisible && title === options.title && text === options.text)
  // A repeated question comes from a double tap: 'dismiss' keeps its action from running twice.
  if (duplicate) return options.cancel === false ? duplicate.result : Promise.resolve('dismiss')

  const key = nextModalKey++
  let resolve: (answer: ModalAnswer) => void
  const result = new Promise<ModalAnswer>((settle) => (resolve = settle))
  function answer(value: ModalAnswer) {
    const open = modals.find((it) => it.key === key)
    if (open) open.isVisible = false
    resolve(value)
  }
  modals.push({ ...options, key, isVisible: true, answer, result })
  return result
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
let pageRequests = { pendingCount: 0 }

/** Shows the loading indicator until the last answer has come; a failure hides it at once. */
export function startLoading(): (hasFailed?: boolean) => void {
  const requests = pageRequests
  if (requests.pendingCount <= 0) Tip.loading()
  requests.pendingCount++
  return (hasFailed = false) => {
    requests.pendingCount--
    if (requests === pageRequests && (hasFailed || requests.pendingCount <= 0)) Tip.loaded()
  }
}

/** Runs when another page becomes visible: requests of the former page no longer show the loading indicator. */
export function resetLoading() {
  pageRequests = { pendingCount: 0 }
  isLoading = false
  hideLoading()
}
