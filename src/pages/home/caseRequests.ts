import { api, quietly } from '@/api'
import { useLatest } from '@/components/list/latest'
import { modal, navigateTo, onShow, toast, trackPage } from '@/container'
import { type CaseRequest, findBlockInList, requestPages } from '@/domain/approvals/caseGates'
import { state } from '@/store'
import type { MatterRow } from './kinds'

/** Closing and archiving a case. A firm may have switched on that it approves them. */
export function useCaseRequests() {
  type Switches = Partial<Record<`case_${CaseRequest}_apply_status`, number | string>>
  const { data: switches, load } = useLatest(() => api.case1.getProcessMap<Switches>())
  const isInFirm = () => state.spaceData.type === 3
  const refresh = () => void (isInFirm() && quietly(load))
  refresh()
  onShow(refresh)

  return async (row: MatterRow, request: CaseRequest) => {
    const isHere = trackPage()
    if (isInFirm() && !(switches.value || (await load()))) return
    if (!isHere()) return
    const needsApproval = isInFirm() && Number(switches.value?.[`case_${request}_apply_status`]) === 1
    const stop = needsApproval ? findBlockInList(row, request) : undefined
    if (!stop) void navigateTo(requestPages[request], { case_code: row.case_code })
    else if (stop.dialog) void modal({ text: stop.text, cancel: false, confirm: '我知道了' })
    else toast(stop.text)
  }
}
