import { type Ref, ref } from 'vue'
import { pushClientId } from '@/phone/push'

export interface Consent {
  agreed: Ref<boolean>
  asking: Ref<boolean>
  /** Calls `goOn` at once if the user has agreed. Otherwise opens the dialog, and calls it after "我同意" if `filled` returns true. */
  before(goOn: () => void, filled?: () => boolean): void
  agree(): Promise<void>
}

/** The consent to the service agreement and the privacy policy; every visit of a page starts without it. */
export function useConsent(): Consent {
  const agreed = ref(false)
  const asking = ref(false)
  let pending: (() => void) | undefined

  return {
    agreed,
    asking,
    before(goOn, filled = () => true) {
      if (agreed.value) return goOn()
      pending = () => filled() && goOn()
      asking.value = true
    },
    async agree() {
      agreed.value = true
      asking.value = false
      localStorage.setItem('device_id', await pushClientId())
      pending?.()
    },
  }
}
