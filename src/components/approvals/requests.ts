import { api, type Envelope } from '@/api'
import { type RequestKind, requestKinds } from '@/domain/approvals/kinds'

type Sent = Promise<Envelope<unknown>>
interface Way {
  change: (data: Record<string, unknown>, key: number | string) => Sent
  remove: (code: string) => Sent
}

const ways: Record<RequestKind, Way> = {
  1: { change: api.lawfirm.firmcaseSave, remove: api.lawfirm.firmcaseDelete },
  2: { change: api.lawstamp.save, remove: api.lawstamp.del },
  3: { change: api.finance.billSave, remove: api.finance.billDeleted },
  4: { change: api.expense.firmSave, remove: api.expense.firmDelete },
  5: { change: api.payment.save, remove: api.payment.deleted },
  7: { change: api.process.saveProcess, remove: api.process.delProcess },
  8: { change: api.lawfirm.firmcasedoneUpdate, remove: api.lawfirm.firmcasedoneDelete },
  9: { change: api.lawfirm.firmcasearchiveUpdate, remove: api.lawfirm.firmcasearchiveDelete },
}

interface Keys {
  id: number
  code: string
}
/** Submits (`status` 1), withdraws (0), locks or unlocks. */
export const changeRequest = (kind: RequestKind, request: Keys, change: { status: 0 | 1 } | { is_lock: 0 | 1 }) =>
  ways[kind].change(change, request[requestKinds[kind].changedBy])
export const deleteRequest = (kind: RequestKind, { code }: Keys) => ways[kind].remove(code)
