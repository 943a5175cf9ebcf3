import { computed, shallowRef } from 'vue'
import { type Envelope, quietly } from '@/api'
import { modal, navigateBack, navigateTo, onShow, trackPage, usePage } from '@/container'

interface Rule {
  id: number
  name: string
}
interface RuleChoices {
  reviewrule_arr: Rule[]
}

/** The firm's approval rules, of which a request needs one. */
export function useRules() {
  const rules = shallowRef<Rule[]>([])
  let reloadRules: (() => Promise<void>) | undefined
  const isHere = trackPage(usePage())

  /** If there are no rules, asks the user to create one and opens that page. */
  async function setOrCreateRules(loadedRules: Rule[]) {
    rules.value = loadedRules
    if (loadedRules.length || !isHere()) return
    const answer = await modal({ text: '请在律所管理中先创建“审批流程”', confirm: '确定' })
    if (answer === 'confirm') await navigateTo('packageFirm/approval-manage/index')
    else if (answer === 'cancel') await navigateBack()
  }
  // The user may have created a rule meanwhile.
  onShow(() => void reloadRules?.())
  return {
    options: computed(() => rules.value.map(({ id, name }) => ({ value: String(id), text: name }))),
    setRules: (loadedRules: Rule[]) => (rules.value = loadedRules),
    /** For a new request, which needs a rule. `fetchChoices` runs whenever the form is shown again; `onReload` gets its answer. */
    requireRules<T extends RuleChoices>(loadedRules: Rule[], fetchChoices: () => Promise<Envelope<T>>, onReload?: (data: T) => unknown) {
      reloadRules = async () => {
        const answer = await quietly(fetchChoices).catch(() => undefined)
        if (answer?.code !== 0) return
        onReload?.(answer.data)
        await setOrCreateRules(answer.data.reviewrule_arr)
      }
      return setOrCreateRules(loadedRules)
    },
  }
}
