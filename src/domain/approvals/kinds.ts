/** The kinds of requests: filings, seals, invoices, reimbursements, payments, procedures, closings and archivings. */
export type RequestKind = 1 | 2 | 3 | 4 | 5 | 7 | 8 | 9

interface Kind {
  /** Its word in the server's paths. */
  word: string
  /** The key of the record in the server's answer, if it is not `word`. */
  record?: string
  /** The field that identifies a request when it is changed; everything else uses `code`. */
  changedBy: 'id' | 'code'
  /** The link type of its files. */
  files: number
  /** The page on which it is written. */
  page: string
  /** The right to edit requests that are no drafts any more. */
  editRight?: string
  /** The right to delete requests of others. */
  deleteRight: string
}

export const requestKinds: Record<RequestKind, Kind> = {
  1: {
    ...{ word: 'firmcase', record: 'case_data', changedBy: 'id', files: 1, page: 'packageFirm/detail-edit/apply-edit' },
    ...{ editRight: 'editContract', deleteRight: 'delContract' },
  },
  2: { word: 'firmstamp', changedBy: 'id', files: 2, page: 'packageFirm/detail-edit/stamp-edit', deleteRight: 'allApply' },
  3: {
    ...{ word: 'firmbill', changedBy: 'id', files: 4, page: 'packageFinance/firmbill/child/invoice-apply/index' },
    ...{ editRight: 'delFirmbill', deleteRight: 'delFirmbill' },
  },
  4: {
    ...{ word: 'firmexpense', changedBy: 'id', files: 5, page: 'packageFinance/expense/child/reimbur/index' },
    ...{ editRight: 'delFirmbill', deleteRight: 'delFirmbill' },
  },
  5: {
    ...{ word: 'firmpayment', changedBy: 'code', files: 6, page: 'packageFirm/detail-edit/payment-edit' },
    ...{ editRight: 'delFirmbill', deleteRight: 'delFirmbill' },
  },
  7: { word: 'firmprocess', changedBy: 'code', files: 9, page: 'packageFirm/detail-edit/process-edit', deleteRight: 'delContract' },
  8: { word: 'firmcasedone', changedBy: 'code', files: 10, page: 'packageFirm/detail-edit/case-done-edit', deleteRight: 'delContract' },
  9: {
    word: 'firmcasearchive',
    changedBy: 'code',
    files: 11,
    page: 'packageFirm/detail-edit/case-archive-edit',
    deleteRight: 'delContract',
  },
}
