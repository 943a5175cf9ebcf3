import { shallowRef } from 'vue'
import { api, quietly } from '@/api'
import { state } from '@/store'

/** A case or project that the firm has taken on. */
export interface Filing {
  id: number
  linktype: 1 | 2
  /** The matter. */
  linkid: number
  case_name: string
  /** Its clients. */
  c_name: string
}

/** The user's own filings that the firm has passed, of cases (1) or of projects (2). */
export function usePassedFilings() {
  const filings = shallowRef<Filing[]>([])
  const asked = { status: 2, add_uid: state.user_info.user?.id }
  void quietly(() => api.lawfirm.firmcaseList<Filing[]>(asked)).then(
    (answer) => {
      if (answer.code === 0) filings.value = answer.data
    },
    () => undefined,
  )
  return (kind: number) => filings.value.filter(({ linktype }) => (linktype === 1 ? 1 : 2) === kind)
}

export const optionsOfFilings = (filings: Filing[]) => filings.map(({ id, case_name }) => ({ value: id, label: case_name }))
