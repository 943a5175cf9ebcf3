import { computed, shallowRef } from 'vue'
import { modal, navigateBack, navigateTo } from '@/container'

interface Rule {
  id: number
  name: string
}

/** The ways that a request can go through the firm. Who finds none is led to where they are written. */
export function useRules() {
  const rules = shallowRef<Rule[]>([])
  return {
    options: computed(() => rules.value.map(({ id, name }) => ({ value: String(id), text: name }))),
    take: (offered: Rule[]) => (rules.value = offered),
    async takeOrAsk(offered: Rule[]) {
      rules.value = offered
      if (offered.length) return
      const answer = await modal({ text: '请在律所管理中先创建“审批流程”', confirm: '确定' })
      if (answer === 'confirm') await navigateTo('packageFirm/approval-manage/index')
      else if (answer === 'cancel') await navigateBack()
    },
  }
}
