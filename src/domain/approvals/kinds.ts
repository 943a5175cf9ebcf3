/** The kinds of requests: filings, seals, invoices, reimbursements, payments, procedures, closings and archivings. */
export type RequestKind = 1 | 2 | 3 | 4 | 5 | 7 | 8 | 9

interface Kind {
  /** Its word in the server's paths. */
  word: string
  /** The key of the record in the server's answer, if it is not `word`. */
  record?: string
  /** The field that identifies a request when it is changed; everything else uses `code`. */
  changeKey: 'id' | 'code'
  /** The link type of its files. */
  fileLinkType: number
  /** The page on which it is written. */
  page: string
  /** The right to edit requests that are no drafts any more. */
  editRight?: string
  /** The right to delete requests of others. */
  deleteRight: string
}

export const requestKinds: Record<RequestKind, Kind> = {
  1: {
    word: 'firmcase',
    record: 'case_data',
    changeKey: 'id',
    fileLinkType: 1,
    page: 'packageFirm/detail-edit/apply-edit',
    editRight: 'editContract',
    deleteRight: 'delContract',
  },
  2: { word: 'firmstamp', changeKey: 'id', fileLinkType: 2, page: 'packageFirm/detail-edit/stamp-edit', deleteRight: 'allApply' },
  3: {
    word: 'firmbill',
    changeKey: 'id',
    fileLinkType: 4,
    page: 'packageFinance/firmbill/child/invoice-apply/index',
    editRight: 'delFirmbill',
    deleteRight: 'delFirmbill',
  },
  4: {
    word: 'firmexpense',
    changeKey: 'id',
    fileLinkType: 5,
    page: 'packageFinance/expense/child/reimbur/index',
    editRight: 'delFirmbill',
    deleteRight: 'delFirmbill',
  },
  5: {
    word: 'firmpayment',
    changeKey: 'code',
    fileLinkType: 6,
    page: 'packageFirm/detail-edit/payment-edit',
    editRight: 'delFirmbill',
    deleteRight: 'delFirmbill',
  },
  7: { word: 'firmprocess', changeKey: 'code', fileLinkType: 9, page: 'packageFirm/detail-edit/process-edit', deleteRight: 'delContract' },
  8: {
    word: 'firmcasedone',
    changeKey: 'code',
    fileLinkType: 10,
    page: 'packageFirm/detail-edit/case-done-edit',
    deleteRight: 'delContract',
  },
  9: {
    word: 'firmcasearchive',
    changeKey: 'code',
    fileLinkType: 11,
    page: 'packageFirm/detail-edit/case-archive-edit',
    deleteRight: 'delContract',
  },
}

interface ListedKind {
  kind: RequestKind
  /** Filings of cases (1) and of projects (2) are listed apart. */
  linktype?: 1 | 2
  /** Its name in notices and logs. */
  name: string
  /** Its name in lists. */
  label: string
  /** `type` of the notices about it. */
  notice: number
  /** Rights to the pages that list everybody's requests of this kind. `allApply` lists those of all kinds. */
  listRights: string[]
  /** The kind of money that it is about. */
  money?: 'Invioce' | 'Expense'
}

/** The kinds as lists show them. The filter sends the position, from 1. */
export const listedKinds: ListedKind[] = [
  { kind: 1, linktype: 1, name: '立案申请', label: '立案', notice: 11, listRights: ['contractCaseAll'] },
  { kind: 1, linktype: 2, name: '立项申请', label: '立项', notice: 11, listRights: ['contractProjectAll'] },
  { kind: 2, name: '盖章申请', label: '盖章', notice: 12, listRights: [] },
  { kind: 3, name: '开票申请', label: '开票', notice: 13, listRights: ['firmbillAllapply', 'firmbillAll'], money: 'Invioce' },
  { kind: 4, name: '报销申请', label: '报销', notice: 14, listRights: ['allFirmexpense'], money: 'Expense' },
  { kind: 5, name: '付款申请', label: '付款', notice: 15, listRights: ['allFirmpayment'], money: 'Expense' },
  { kind: 7, name: '程序申请', label: '程序申请', notice: 17, listRights: [] },
  { kind: 8, name: '结案申请', label: '结案申请', notice: 11, listRights: [] },
  { kind: 9, name: '归档申请', label: '归档申请', notice: 11, listRights: [] },
]

export const listedKind = ({ kind, linktype }: { kind: RequestKind; linktype?: number }): ListedKind =>
  listedKinds.find((it) => it.kind === kind && (!it.linktype || it.linktype === linktype))!
