import { type InjectionKey, inject, type Ref, watch } from 'vue'
import type { MatterType } from '@/domain/matters/matters'
import type { MatterInfos } from '@/domain/matters/records'

/** The matter whose details page this is. Its tabs ask here, not in the store, where the page that loaded last has written. */
export interface Matter<K extends MatterType = MatterType> {
  type: K
  id: string
  code: string
  /** As the server told it last. */
  record: Ref<MatterInfos[K]>
  reload(): Promise<void>
}

export const MATTER: InjectionKey<Matter> = Symbol('matter')

export function useMatter<K extends MatterType = MatterType>(): Matter<K> {
  const matter = inject(MATTER)
  if (!matter) throw new Error('Only the tabs of a details page have a matter.')
  return matter as unknown as Matter<K>
}

/** Loads what follows the record: now, and again whenever the page has been shown anew. */
export function withRecord({ record }: Matter, load: () => unknown) {
  watch(record, () => void load(), { immediate: true })
}
