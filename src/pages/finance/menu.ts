import type { Tile } from '@/components/tools/tiles'

export interface FinancePage extends Tile {
  path: string
  query?: Record<string, unknown>
  /** The user needs one of these page rights. */
  rights: string[]
}
const financePage = (title: string, drawing: string, path: string, rights: string[], query?: Record<string, unknown>): FinancePage => ({
  title,
  drawing,
  path: `packageFinance/${path}`,
  rights,
  query,
  colour: 'amber',
})

/** The firm's finance pages. */
export const financeMenu: { title: string; pages: FinancePage[] }[] = [
  {
    title: '合同管理',
    pages: [
      financePage('案件合同', 'gavel', 'contract/contractCase', ['contractCaseMy', 'contractCaseAll']),
      financePage('项目合同', 'briefcase', 'contract/contractProject', ['contractProjectMy', 'contractProjectAll']),
      financePage('合同客户', 'handshake', 'contract/contractClient', ['contractClientMy', 'contractClientAll']),
    ],
  },
  {
    title: '发票管理',
    pages: [
      financePage('发票审批', 'invoice-check', 'firmbill/firmbillApply', ['firmbillApply', 'firmbillAllapply'], { firmbillType: 0 }),
      financePage('全部开票', 'invoices', 'firmbill/firmbillApply', ['firmbillAll'], { firmbillType: 2 }),
    ],
  },
  {
    title: '收款管理',
    pages: [
      financePage('我的收款', 'purse-in', 'receipts/receiptsMy', ['receiptsMy']),
      financePage('收款认领', 'claim', 'receipts/receiptsCollection', ['receiptsUnclaimed', 'receiptsClaimed']),
      financePage('收款审批', 'receipt-check', 'receipts/receiptsApply', ['receiptsMyapply', 'receiptsAllapply'], { type: 1 }),
      financePage('全部到账', 'bank', 'receipts/receiptsApply', ['receiptsFirm'], { type: 2 }),
    ],
  },
  {
    title: '分配管理',
    pages: [
      financePage('分配我的', 'share-mine', 'distribution/distributionMy', ['distributionMy']),
      financePage('全部分配', 'shares', 'distribution/distributionAll', ['distributionAll']),
    ],
  },
  {
    title: '费用管理',
    pages: [
      financePage('我的支出', 'purse-out', 'expense/my', ['expenseMy']),
      financePage('报销审批', 'refund-check', 'expense/firmexpense', ['myFirmexpense', 'allFirmexpense']),
      financePage('付款审批', 'payment-check', 'expense/firmpayment', ['myFirmpayment', 'allFirmpayment']),
    ],
  },
  { title: '台账管理', pages: [financePage('收支流水', 'ledger', 'report/reportMyfundflow', ['reportMyfundflow'], { ACA: true })] },
]
