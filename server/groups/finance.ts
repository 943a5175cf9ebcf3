import { finance } from '../../src/api/groups/finance.ts'
import { answers } from '../call.ts'
import { matterLabel } from '../matters/matters.ts'
import { owed, spent, yuan } from '../money/money.ts'

export default answers(finance, {
  financeSummary({ data, user, org, rights }) {
    const all = data.type === '2' && rights.may('viewOrgData')
    const due = owed(user, org, all)
    const total = due.reduce((sum, { amount }) => sum + amount, 0)
    const received = due.reduce((sum, it) => sum + it.received, 0)
    return {
      summary: {
        amount_yingshou: yuan(total),
        amount_yishou: yuan(received),
        amount_daishou: yuan(total - received),
        amount_zhichu: yuan(spent(user, org, all)),
      },
      receivables: due
        .filter((it) => it.received < it.amount)
        .map(({ linktype, linkid, title, amount, received }) => {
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
