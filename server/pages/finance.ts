import { matterLabel } from '../matters/matters.ts'
import { outstanding, totals, yuan } from '../money/money.ts'
import { rightsIn, spaceOf, type User } from '../people/accounts.ts'
import { escaped, page } from './page.ts'

/** Grouped by thousands, for reading. */
const money = (fen: number) => yuan(fen).replace(/\B(?=(\d{3})+\.)/g, ',')

/** The money of the space in which the user works. */
export function financePage(user: User): string {
  const org = spaceOf(user, undefined)
  const asker = { user, org, rights: rightsIn(user, org) }
  const { owed, received, spent } = totals(asker, true)
  const figures = [
    ['应收金额', owed],
    ['已收金额', received],
    ['待收金额', owed - received],
    ['总支出', spent],
  ] as const
  const rows = outstanding(asker, true).map(
    (it) =>
      `<div class="row"><div>${escaped(matterLabel(it.linktype, it.linkid)?.name)}<p class="quiet">${escaped(it.title)}</p></div><div style="white-space:nowrap">${money(it.received)} / ${money(it.amount)}</div></div>`,
  )
  return page(
    '财务概览',
    `<h1>${escaped(org.name)}</h1><div class="card">${figures.map(([name, fen]) => `<div class="row"><span>${name}</span><b>${money(fen)} 元</b></div>`).join('')}</div>
    <h2>待收款项</h2><div class="card">${rows.join('') || '<p class="quiet">暂无待收款项</p>'}</div>`,
  )
}
