import { finance } from '../../src/api/groups/finance.ts'
import { formHandlers } from '../approvals/forms.ts'
import { listMoneyRequests } from '../approvals/lists.ts'
import { defineRoutes } from '../call.ts'
import { matterLabel } from '../matters/matters.ts'
import { applicationForm, confirmApplication, createApplication, listApplications, removeApplication } from '../money/applications.ts'
import { arrivalDetail, changeArrival, createArrival, listArrivals, removeArrival } from '../money/arrivals.ts'
import { moneyTotals, outstandingReceivables, yuan } from '../money/money.ts'
import { canSeeMoney, moneyInSpace } from '../money/space.ts'

const invoices = formHandlers(3)

export default defineRoutes(finance, {
  billList: listMoneyRequests(3),
  billLook: invoices.look,
  billCreate: invoices.create,
  billSave: invoices.save,
  billEdit: invoices.edit,
  billDeleted: invoices.remove,
  firmreciept: listApplications,
  create: applicationForm,
  save: { create: createApplication, update: confirmApplication },
  deleted: removeApplication,
  FinanceReceipt: listArrivals,
  FinanceReceiptDetail: arrivalDetail,
  saveFinanceReceipt: { create: createArrival, update: changeArrival },
  delFinanceReceipt: removeArrival,
  financeSummary(call) {
    const money = moneyInSpace(call, call.data.type === '2')
    const { owed, received, pending, spent } = moneyTotals(money)
    const amountText = (fen: number) => (canSeeMoney(call) ? yuan(fen) : '—')
    return {
      summary: {
        amount_yingshou: amountText(owed),
        amount_yishou: amountText(received),
        amount_daishou: amountText(pending),
        amount_zhichu: amountText(spent),
      },
      receivables: outstandingReceivables(money).map(({ linktype, linkid, title, r_amount, received }) => {
        const { name = '', code = '', word = '' } = matterLabel(linktype, linkid) ?? {}
        return {
          linktype,
          link_type_text: word,
          link_name: name,
          link_code: code,
          cid: linkid,
          title,
          yingshou_amount: yuan(r_amount),
          yishou_amount: yuan(received),
        }
      }),
    }
  },
})
