import { computed, ref, shallowRef, watch } from 'vue'
import { toast } from '@/container'

export interface Choice {
  value: string | number
  label: string
  /** The heading above the first option of a group. */
  heading?: string
}

/** The request of a page to a choice sheet. Each new object opens the sheet. The answer contains its `type`. */
export interface ChoiceRequest<T extends Choice = Choice> {
  /** Not read: any new object opens the sheet. */
  timeStamp?: number
  show?: boolean
  type?: string
  title?: string
  /** What was chosen before: one value, or a list in the sheet for several. */
  value?: unknown
  options?: T[]
  /** Only in the sheet for one choice: hides the search. */
  noInput?: boolean
}

/** The state that both sheets share. `setSelected` marks what the request has as chosen. */
export function useChoices<T extends Choice>(request: () => ChoiceRequest<T>, setSelected: (request: ChoiceRequest<T>) => void) {
  const isOpen = ref(false)
  const title = ref('')
  const keyword = ref('')
  const options = shallowRef<T[]>([])
  const matchingOptions = computed(() => options.value.filter(({ label }) => label.includes(keyword.value)))

  watch(request, (newRequest) => {
    if (!newRequest.options) return
    if (!newRequest.options.length) return toast('暂无可供选择的数据', { duration: 1000, mask: true })
    if (newRequest.options.length > 50) toast('加载中', { duration: 500 })
    // A sheet that is open already keeps its title and what was searched.
    if (!isOpen.value) title.value = keyword.value = ''
    if (newRequest.title) title.value = newRequest.title
    options.value = newRequest.options
    setSelected(newRequest)
    isOpen.value = !!newRequest.show
  })
  return { isOpen, title, keyword, options, matchingOptions }
}
