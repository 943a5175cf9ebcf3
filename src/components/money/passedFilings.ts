import { shallowRef } from 'vue'
import { api } from '@/api'
import type { useForm } from '@/components/form/useForm'
import type { Filing } from '@/domain/approvals/links'
import { state } from '@/store'

/** Asks for the user's own filings that the firm has passed. */
export const loadPassedFilings = () => api.lawfirm.firmcaseList<Filing[]>({ status: 2, add_uid: state.user_info.user?.id })
export const filingsOf = (kind: number, filings: Filing[]) => filings.filter(({ linktype }) => (linktype === 1 ? 1 : 2) === kind)

/** Loads the passed filings with a form's `load`. Returns a function for those of cases (1) or of projects (2). */
export function usePassedFilings(load: ReturnType<typeof useForm>['load']) {
  const filings = shallowRef<Filing[]>([])
  void load(loadPassedFilings, (loadedFilings) => (filings.value = loadedFilings))
  return (kind: number) => filingsOf(kind, filings.value)
}

export const optionsOfFilings = (filings: Filing[]) => filings.map(({ id, case_name }) => ({ value: id, label: case_name }))
