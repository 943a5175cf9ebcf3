import type { ApprovalStatus } from './caseGates'

export interface ListedRequest {
  status: ApprovalStatus
  /** Filings only. */
  is_lock?: 0 | 1
}
/** The actions in the menu of a listed request. */
export type RowAction = 'lock' | 'unlock' | 'withdraw' | 'submit' | 'delete'

const ownRequestActions: Record<ApprovalStatus, RowAction[]> = { 0: ['submit', 'delete'], 1: ['withdraw'], 2: [], '-1': ['delete'] }

/** `listsAllRequests`: the list of all requests, where rights allow locking and deleting. Otherwise the list holds the user's own. */
export function rowActions(
  { status, is_lock }: ListedRequest,
  listsAllRequests: boolean,
  rights: { delete: boolean; lock?: boolean },
): RowAction[] {
  if (!listsAllRequests) return ownRequestActions[status] ?? []
  const actions: (RowAction | false | undefined)[] = [
    status === 2 && rights.lock && (is_lock ? 'unlock' : 'lock'),
    status === 1 && 'withdraw',
    rights.delete && 'delete',
  ]
  return actions.filter((it): it is RowAction => !!it)
}
