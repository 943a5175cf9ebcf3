import { modal, navigateTo } from '@/container'
import { type FiledMoney, findMissingFiling } from '@/domain/approvals/missingFiling'

/** Whether the firm has approved the filing of this money's matter. If not, a dialog offers to open or create the filing. */
export async function requireFiling(
  money: FiledMoney & { linkid: number },
  matterCode: string,
  options?: { anyState: boolean },
): Promise<boolean> {
  const question = findMissingFiling(money, options)
  if (!question) return true
  const { text, confirm, request } = question
  if ((await modal({ title: '提示', text, confirm })) !== 'confirm') return false
  if (request) await navigateTo('packageFirm/firm-detail/index', { code: request, type: 1 })
  else await navigateTo('packageHome/pages/child/filling/add', { code: matterCode, link_type: money.linktype, linkid: money.linkid })
  return false
}
