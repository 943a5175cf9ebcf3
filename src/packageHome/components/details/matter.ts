import { type InjectionKey, inject, provide, type Ref, ref, shallowRef, watch } from 'vue'
import { api, quietly } from '@/api'
import { usePage } from '@/container'
import { type MatterType, matterKinds } from '@/domain/matters/matters'
import type { MatterInfos } from '@/domain/matters/records'
import { useMatterRights } from './rights'

/** The matter of the open page. Its widgets read it here, as the store holds the matter that any page has loaded last. */
export interface Matter<K extends MatterType = MatterType> {
  type: K
  id: string
  code: string
  /** The last answer of the server. */
  record: Ref<MatterInfos[K]>
  reload(): Promise<void>
}

const MATTER: InjectionKey<Matter> = Symbol('matter')

/** Opens the matter that the page's query names: its record, undefined before the first `reload`, and the user's rights on it. */
export function useOpenMatter<K extends MatterType>(type: K) {
  const { id = '', code = '' } = usePage().query
  const loadRights = useMatterRights({ link_type: matterKinds[type].link_type, link_id: code })
  const detail = { 1: api.case1.detail, 2: api.project.detail, 3: api.client.detail }[type]
  const record = shallowRef<MatterInfos[K]>()
  /** The server's message if it refuses to show the record. */
  const refusal = ref<string>()
  let latestLoad = 0

  async function reload() {
    const thisLoad = ++latestLoad
    const fetchRecord = () => detail<MatterInfos[K]>(code)
    const [hasRights, answer] = await Promise.all([
      loadRights(),
      (record.value ? quietly(fetchRecord) : fetchRecord()).catch(() => undefined),
    ])
    if (thisLoad !== latestLoad) return
    refusal.value = answer?.code ? answer.msg : undefined
    if (hasRights && answer?.code === 0) record.value = answer.data
  }
  provide(MATTER, { type, id, code, record, reload } as unknown as Matter)
  return { record, refusal, reload }
}

export function useMatter<K extends MatterType = MatterType>(): Matter<K> {
  const matter = inject(MATTER)
  if (!matter) throw new Error('Only the widgets of a matter’s page have one.')
  return matter as unknown as Matter<K>
}

/** Calls `load` now and whenever the record has been loaded again, as on every show of the page. */
export function loadWithRecord({ record }: Matter, load: () => unknown) {
  watch(record, () => void load(), { immediate: true })
}
