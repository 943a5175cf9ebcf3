import { type Ref, ref } from 'vue'
import { startLoading } from '@/container'
import { updateDeviceId } from '@/session/push'

export interface Consent {
  hasAgreed: Ref<boolean>
  isDialogOpen: Ref<boolean>
  /** Calls `action` if the user has agreed. Otherwise opens the dialog, and calls it after "我同意" if `isFormFilled` returns true. */
  runAfterConsent(action: () => void, isFormFilled?: () => boolean): void
  agree(): Promise<void>
}

/** The consent to the service agreement and the privacy policy; every visit of a page starts without it. */
export function useConsent(): Consent {
  const hasAgreed = ref(false)
  const isDialogOpen = ref(false)
  let pendingAction: (() => void) | undefined

  return {
    hasAgreed,
    isDialogOpen,
    runAfterConsent(action, isFormFilled = () => true) {
      if (hasAgreed.value) return action()
      pendingAction = () => isFormFilled() && action()
      isDialogOpen.value = true
    },
    async agree() {
      hasAgreed.value = true
      isDialogOpen.value = false
      // A push service out of reach takes seconds to fail; meanwhile a second tap would sign in twice.
      const stopLoading = startLoading()
      await updateDeviceId()
      stopLoading()
      pendingAction?.()
    },
  }
}
