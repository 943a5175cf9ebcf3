import { api, quietly } from '@/api'
import { modal, navigateTo, onShow, toast } from '@/container'
import { type CaseRequest, requestPages, stopInList } from '@/domain/approvals/caseGates'
import { state } from '@/store'
import type { MatterRow } from './kinds'

/** Closing and archiving a case. A firm may have switched on that it approves them. */
export function useCaseRequests() {
  const approved = { done: false, archive: false }

  async function loadSwitches() {
    if (state.spaceData.type !== 3) return
    type Switches = Partial<Record<'case_done_apply_status' | 'case_archive_apply_status', number | string>>
    const answer = await quietly(() => api.case1.getProcessMap<Switches>()).catch(() => undefined)
    if (answer?.code !== 0) return
    approved.done = Number(answer.data.case_done_apply_status) === 1
    approved.archive = Number(answer.data.case_archive_apply_status) === 1
  }
  void loadSwitches()
  onShow(loadSwitches)

  return (row: MatterRow, request: CaseRequest) => {
    const stop = approved[request] ? stopInList(row, request) : undefined
    if (!stop) void navigateTo(requestPages[request], { case_code: row.case_code })
    else if (stop.dialog) void modal({ text: stop.text, cancel: false, confirm: '我知道了' })
    else toast(stop.text)
  }
}
