import type { ApprovalStatus } from './caseGates'

export interface ListedRequest {
  status: ApprovalStatus
  /** Filings only. */
  is_lock?: 0 | 1
}
/** What a list offers for a request. */
export type RowAction = 'lock' | 'unlock' | 'withdraw' | 'submit' | 'delete'

const ofOwn: Record<ApprovalStatus, RowAction[]> = { 0: ['submit', 'delete'], 1: ['withdraw'], 2: [], '-1': ['delete'] }

/** Applicants follow their own requests; in the list of all, who has the rights also locks filings and deletes. */
export function rowActions({ status, is_lock }: ListedRequest, all: boolean, may: { delete: boolean; lock?: boolean }): RowAction[] {
  if (!all) return ofOwn[status] ?? []
  const actions: (RowAction | false | undefined)[] = [
    status === 2 && may.lock && (is_lock ? 'unlock' : 'lock'),
    status === 1 && 'withdraw',
    may.delete && 'delete',
  ]
  return actions.filter((it): it is RowAction => !!it)
}
