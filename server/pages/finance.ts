import { matterLabel } from '../matters/matters.ts'
import { owed, spent, yuan } from '../money/money.ts'
import { rightsIn, spaceOf, type User } from '../people/accounts.ts'
import { escaped, page } from './page.ts'

/** Grouped by thousands, for reading. */
const money = (fen: number) => yuan(fen).replace(/\B(?=(\d{3})+\.)/g, ',')

/** The money of the space in which the user works. */
export function financePage(user: User): string {
  const org = spaceOf(user, undefined)
  const all = rightsIn(user, org).may('viewOrgData')
  const due = owed(user, org, all)
  const received = due.reduce((sum, it) => sum + it.received, 0)
  const total = due.reduce((sum, it) => sum + it.amount, 0)
  const figures = [
    ['应收金额', total],
    ['已收金额', received],
    ['待收金额', total - received],
    ['总支出', spent(user, org, all)],
  ] as const
  const rows = due.map(
    (it) =>
      `<div class="row"><div>${escaped(matterLabel(it.linktype, it.linkid)?.name)}<p class="quiet">${escaped(it.title)}</p></div><div style="white-space:nowrap">${money(it.received)} / ${money(it.amount)}</div></div>`,
  )
  return page(
    '财务概览',
    `<h1>${escaped(org.name)}</h1><div class="card">${figures.map(([name, fen]) => `<div class="row"><span>${name}</span><b>${money(fen)} 元</b></div>`).join('')}</div>
    <h2>应收款项</h2><div class="card">${rows.join('') || '<p class="quiet">暂无应收款项</p>'}</div>`,
  )
}
