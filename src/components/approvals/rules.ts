import { computed, shallowRef } from 'vue'
import { type Envelope, quietly } from '@/api'
import { modal, navigateBack, navigateTo, onShow, trackPage, usePage } from '@/container'

interface Rule {
  id: number
  name: string
}
interface Choices {
  reviewrule_arr: Rule[]
}

/** The firm's approval rules, of which a request needs one. */
export function useRules() {
  const rules = shallowRef<Rule[]>([])
  let askAgain: (() => Promise<void>) | undefined
  const isHere = trackPage(usePage())

  /** If there are no rules, asks the user to create one and opens that page. */
  async function offer(offered: Rule[]) {
    rules.value = offered
    if (offered.length || !isHere()) return
    const answer = await modal({ text: '请在律所管理中先创建“审批流程”', confirm: '确定' })
    if (answer === 'confirm') await navigateTo('packageFirm/approval-manage/index')
    else if (answer === 'cancel') await navigateBack()
  }
  // The user may have created a rule meanwhile.
  onShow(() => void askAgain?.())
  return {
    options: computed(() => rules.value.map(({ id, name }) => ({ value: String(id), text: name }))),
    take: (offered: Rule[]) => (rules.value = offered),
    /** For a new request, which needs a rule. `ask` runs whenever the form is shown again; `renew` gets its answer. */
    takeOrAsk<T extends Choices>(offered: Rule[], ask: () => Promise<Envelope<T>>, renew?: (data: T) => unknown) {
      askAgain = async () => {
        const answer = await quietly(ask).catch(() => undefined)
        if (answer?.code !== 0) return
        renew?.(answer.data)
        await offer(answer.data.reviewrule_arr)
      }
      return offer(offered)
    },
  }
}
