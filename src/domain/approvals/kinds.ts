/** What a firm decides about: filings, seals, invoices, reimbursements, payments, procedures, closings and archivings. */
export type RequestKind = 1 | 2 | 3 | 4 | 5 | 7 | 8 | 9

interface Kind {
  /** Its word in the server's paths. */
  word: string
  /** What its record is called in the server's answer, if not by that word. */
  record?: string
  /** By which a change names it; everything else goes by the code. */
  changedBy: 'id' | 'code'
  /** The link type of its files. */
  files: number
  /** The page on which it is written. */
  page: string
  /** Who has this right may edit more than a draft. */
  editRight?: string
  /** Who has it may delete more than what is their own. */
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
