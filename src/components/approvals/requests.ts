import { api, type Envelope, type ListPage } from '@/api'
import { confirmDeletion, sendChange } from '@/components/list/sendChange'
import { withNumericCodes } from '@/domain/approvals/codes'
import type { RequestRecord } from '@/domain/approvals/facts'
import { type RequestKind, requestKinds } from '@/domain/approvals/kinds'
import type { RowAction } from '@/domain/approvals/rowActions'

type ChangeAnswer = Promise<Envelope<unknown>>
interface RequestEndpoints {
  look: (code: string) => Promise<Envelope<Record<string, RequestRecord>>>
  change: (data: Record<string, unknown>, key: number | string) => ChangeAnswer
  remove: (code: string) => ChangeAnswer
}

const requestEndpoints: Record<RequestKind, RequestEndpoints> = {
  1: { look: api.lawfirm.firmcaseLook, change: api.lawfirm.firmcaseSave, remove: api.lawfirm.firmcaseDelete },
  2: { look: api.lawstamp.look, change: api.lawstamp.save, remove: api.lawstamp.del },
  3: { look: api.finance.billLook, change: api.finance.billSave, remove: api.finance.billDeleted },
  4: { look: api.expense.firmLook, change: api.expense.firmSave, remove: api.expense.firmDelete },
  5: { look: api.payment.look, change: api.payment.save, remove: api.payment.deleted },
  7: { look: api.process.firmProcess, change: api.process.saveProcess, remove: api.process.delProcess },
  8: { look: api.lawfirm.firmcasedoneShow, change: api.lawfirm.firmcasedoneUpdate, remove: api.lawfirm.firmcasedoneDelete },
  9: { look: api.lawfirm.firmcasearchiveShow, change: api.lawfirm.firmcasearchiveUpdate, remove: api.lawfirm.firmcasearchiveDelete },
}

interface RequestKeys {
  id: number
  code: string
}
/** Loads a request's record. Its key in the answer differs from kind to kind. */
export async function loadRequest(kind: RequestKind, code: string): Promise<Envelope<RequestRecord>> {
  const { word, record = word } = requestKinds[kind]
  const answer = await requestEndpoints[kind].look(code)
  const storedRecord = answer.data?.[record]
  return { ...answer, data: storedRecord && withNumericCodes(storedRecord) } as Envelope<RequestRecord>
}

type FetchPage<T> = (query: Record<string, unknown>) => Promise<Envelope<ListPage<T>>>
/** Applies `withNumericCodes` to every row of a list. */
export const withRowCodes =
  <T extends object>(fetchPage: FetchPage<T>): FetchPage<T> =>
  async (query) => {
    const answer = await fetchPage(query)
    return answer.code === 0 ? { ...answer, data: { ...answer.data, data: answer.data.data.map(withNumericCodes) } } : answer
  }

/** Submits (`status` 1), withdraws (0), locks or unlocks. */
const changeRequest = (kind: RequestKind, request: RequestKeys, change: { status: 0 | 1 } | { is_lock: 0 | 1 }) =>
  requestEndpoints[kind].change(change, request[requestKinds[kind].changeKey])
const deleteRequest = (kind: RequestKind, { code }: RequestKeys) => requestEndpoints[kind].remove(code)

const actionChanges = { lock: { is_lock: 1 }, unlock: { is_lock: 0 }, withdraw: { status: 0 }, submit: { status: 1 } } as const
export const actionNames: Record<RowAction, string> = { lock: '锁定', unlock: '解锁', withdraw: '撤回', submit: '立即申请', delete: '删除' }

/** Runs an action of a request's menu. False if the user cancels. After a refusal the list loads again too: it was outdated. */
export async function runRequestAction(kind: RequestKind, request: RequestKeys, action: RowAction): Promise<boolean> {
  if (action === 'delete' && !(await confirmDeletion('此操作将删除该数据, 是否继续?'))) return false
  await sendChange(() => (action === 'delete' ? deleteRequest(kind, request) : changeRequest(kind, request, actionChanges[action])))
  return true
}
