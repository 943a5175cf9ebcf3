import type { ApprovalStatus } from './caseGates'

export interface ListedRequest {
  status: ApprovalStatus
  /** Filings only. */
  is_lock?: 0 | 1
}
/** The actions in the menu of a listed request. */
export type RowAction = 'lock' | 'unlock' | 'withdraw' | 'submit' | 'delete'

const ofOwn: Record<ApprovalStatus, RowAction[]> = { 0: ['submit', 'delete'], 1: ['withdraw'], 2: [], '-1': ['delete'] }

/** `all`: the list of all requests, where rights allow locking and deleting. Otherwise the list holds the user's own. */
export function rowActions({ status, is_lock }: ListedRequest, all: boolean, may: { delete: boolean; lock?: boolean }): RowAction[] {
  if (!all) return ofOwn[status] ?? []
  const actions: (RowAction | false | undefined)[] = [
    status === 2 && may.lock && (is_lock ? 'unlock' : 'lock'),
    status === 1 && 'withdraw',
    may.delete && 'delete',
  ]
  return actions.filter((it): it is RowAction => !!it)
}
