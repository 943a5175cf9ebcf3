import { matterOf } from '../matters/access/door.ts'
import { matterLabel } from '../matters/matters.ts'
import { moneyTotals, outstandingReceivables, yuan } from '../money/money.ts'
import { canSeeReceivablesOf, moneyOf } from '../money/scope.ts'
import { moneyInSpace } from '../money/space.ts'
import { rightsIn, spaceOf } from '../organisation/spaces.ts'
import type { User } from '../people/accounts.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { escapeHtml, page } from './page.ts'

/** Grouped by thousands, for reading. */
const formatMoney = (fen: number) => yuan(fen).replace(/\B(?=(\d{3})+\.)/g, ',')

/** The money that the page shows, with a name: that of a matter, else that of the user's space. */
function moneyToShow(user: User, data: Record<string, string>) {
  if (data.linkid) {
    const opened = matterOf({ user, data })
    if (!canSeeReceivablesOf(opened)) refuse('抱歉，无权限查看')
    return { name: matterLabel(opened.type, opened.matter.id)!.name, part: moneyOf(opened, user) }
  }
  const org = spaceOf(user, readInteger(data.select_org_id))
  return { name: org.name, part: moneyInSpace({ user, org, rights: rightsIn(user, org) }, true) }
}

/** A bar that shows which part of the owed amount has come in. */
function progressBar(owed: number, received: number) {
  if (!owed) return ''
  const percent = Math.min(100, Math.round((received / owed) * 100))
  return `<h2>收款进度</h2><div class="card"><svg viewBox="0 0 100 4" width="100%" height="12" preserveAspectRatio="none" role="img" aria-label="已收${percent}%">
    <rect width="100" height="4" fill="#eceef4"/><rect width="${percent}" height="4" fill="#0a6cff"/></svg>
    <p class="quiet">已收 ${percent}%，待收 ${100 - percent}%</p></div>`
}

export function financePage(user: User, data: Record<string, string>): string {
  const { name, part } = moneyToShow(user, data)
  const { owed, received, pending, spent } = moneyTotals(part)
  const figures = [
    ['应收金额', owed],
    ['已收金额', received],
    ['待收金额', pending],
    ['总支出', spent],
  ] as const
  const rows = outstandingReceivables(part).map(
    (it) =>
      `<div class="row"><div>${escapeHtml(matterLabel(it.linktype, it.linkid)?.name)}<p class="quiet">${escapeHtml(it.title)}</p></div><div class="sum"><p>应收 ${formatMoney(it.r_amount)}</p><p>已收 ${formatMoney(it.received)}</p></div></div>`,
  )
  return page(
    '财务概览',
    `<h1>${escapeHtml(name)}</h1><div class="card">${figures.map(([name, fen]) => `<div class="row"><span>${name}</span><b>${formatMoney(fen)} 元</b></div>`).join('')}</div>
    ${progressBar(owed, received)}
    <h2>待收款项</h2><div class="card">${rows.join('') || '<p class="quiet">暂无待收款项</p>'}</div>`,
  )
}
