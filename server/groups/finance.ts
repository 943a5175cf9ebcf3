import { finance } from '../../src/api/groups/finance.ts'
import { answers } from '../call.ts'
import { matterLabel } from '../matters/matters.ts'
import { outstanding, totals, yuan } from '../money/money.ts'

export default answers(finance, {
  financeSummary(call) {
    const all = call.data.type === '2'
    const { owed, received, spent } = totals(call, all)
    return {
      summary: {
        amount_yingshou: yuan(owed),
        amount_yishou: yuan(received),
        amount_daishou: yuan(owed - received),
        amount_zhichu: yuan(spent),
      },
      receivables: outstanding(call, all).map(({ linktype, linkid, title, amount, received }) => {
        const { name = '', code = '', word = '' } = matterLabel(linktype, linkid) ?? {}
        return {
          linktype,
          link_type_text: word,
          link_name: name,
          link_code: code,
          cid: linkid,
          title,
          yingshou_amount: yuan(amount),
          yishou_amount: yuan(received),
        }
      }),
    }
  },
})
