import { computed, shallowRef } from 'vue'
import { type Envelope, quietly } from '@/api'
import { modal, navigateBack, navigateTo, onShow, usePage, whileHere } from '@/container'

interface Rule {
  id: number
  name: string
}
interface Choices {
  reviewrule_arr: Rule[]
}

/** The ways that a request can go through the firm. */
export function useRules() {
  const rules = shallowRef<Rule[]>([])
  let askAgain: (() => Promise<void>) | undefined
  const isHere = whileHere(usePage())

  /** Who finds none is led to where they are written. */
  async function offer(offered: Rule[]) {
    rules.value = offered
    if (offered.length || !isHere()) return
    const answer = await modal({ text: '请在律所管理中先创建“审批流程”', confirm: '确定' })
    if (answer === 'confirm') await navigateTo('packageFirm/approval-manage/index')
    else if (answer === 'cancel') await navigateBack()
  }
  // One may have been written meanwhile.
  onShow(() => void askAgain?.())
  return {
    options: computed(() => rules.value.map(({ id, name }) => ({ value: String(id), text: name }))),
    take: (offered: Rule[]) => (rules.value = offered),
    /** For a new request, which cannot do without one. `renew` takes what else the form offers, whenever it is in front again. */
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
