import { type Ref, ref } from 'vue'
import { systemInfo } from '@/container'
import { checkVersion } from '@/session/version'

/** Whether forms can be filled from a document: on Android not while the installed version is newer than the published one. */
export function useFillOffered(): Ref<boolean> {
  const offered = ref(systemInfo().platform !== 'android')
  if (!offered.value) {
    checkVersion()
      .then(({ ahead }) => (offered.value = ahead >= 0))
      .catch(() => undefined)
  }
  return offered
}
