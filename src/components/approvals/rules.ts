import { computed, shallowRef } from 'vue'
import { type Envelope, quietly } from '@/api'
import { modal, navigateBack, navigateTo, onShow, usePage, whileHere } from '@/container'

interface Rule {
  id: number
  name: string
}
type Ask = () => Promise<Envelope<{ reviewrule_arr: Rule[] }>>

/** The ways that a request can go through the firm. */
export function useRules() {
  const rules = shallowRef<Rule[]>([])
  let askAgain: Ask | undefined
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
  onShow(async () => {
    const answer = askAgain && (await quietly(askAgain).catch(() => undefined))
    if (answer?.code === 0) await offer(answer.data.reviewrule_arr)
  })
  return {
    options: computed(() => rules.value.map(({ id, name }) => ({ value: String(id), text: name }))),
    take: (offered: Rule[]) => (rules.value = offered),
    /** For a new request, which cannot do without one. */
    takeOrAsk(offered: Rule[], ask: Ask) {
      askAgain = ask
      return offer(offered)
    },
  }
}
