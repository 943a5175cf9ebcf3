import { ACA } from '@/api'
import type { Values } from '@/container'
import type { SpaceType } from '@/store/types'

export interface Shortcut {
  text: string
  icon: string
  colour?: 'amber'
  path?: string
  query?: Values
  /** The list that the finance tab shows first; the tab opens instead of a page. */
  finance?: { index: number; type: string }
  /** Whether the user may do this now; the rights change with the space. */
  isAllowed?: () => boolean
}

const needsPageRight = (...names: string[]) => ({ isAllowed: () => names.some((name) => ACA(name, 'page')) })
const needsRight = (name: string) => ({ isAllowed: () => ACA(name) })

const creationShortcuts: Shortcut[] = [
  { text: '新建案件', icon: 'new-case', path: 'packageHome/pages/case/create', ...needsRight('addCase') },
  { text: '新建项目', icon: 'new-project', path: 'packageHome/pages/project/create', ...needsRight('addProject') },
  { text: '新建客户', icon: 'new-client', path: 'packageHome/pages/client/create', ...needsRight('addClient') },
  { text: '新建日程', icon: 'new-schedule', path: 'packageOther/calendar/create', ...needsRight('addCalendarProcess') },
]
const payment: Shortcut = {
  text: '新建收款',
  icon: 'new-payment',
  colour: 'amber',
  path: 'packageFinance/receipts/child/receivable-edit/index',
}
const library: Shortcut = { text: '知识库', icon: 'knowledge', path: 'packageTool/file/index' }
const teamSchedule: Shortcut = {
  text: '团队日程',
  icon: 'team-schedule',
  path: 'packageOther/teamCalendar/index',
  ...needsPageRight('calendarTeamWeek', 'calendarTeamDay'),
}
const invite: Shortcut = { text: '邀请成员', icon: 'invite', path: 'packageFirm/member-manage/index', ...needsRight('inviteMember') }
const timer: Shortcut = { text: '计时器', icon: 'timer' }

const personal: Shortcut[] = [
  ...creationShortcuts,
  payment,
  library,
  { text: '个人名片', icon: 'my-card', path: 'packageOther/card/index' },
  { text: '费用计算', icon: 'calculator', path: 'packageOther/tool/index', query: { tab: 1 } },
  timer,
]
const money = { colour: 'amber' } as const
const team: Shortcut[] = [
  ...creationShortcuts,
  { ...payment, query: { linktype: 1 } },
  { ...library, ...needsPageRight('knowledge') },
  teamSchedule,
  { text: '团队名片', icon: 'team-card', path: 'packageFirm/team-card/info' },
  { text: '费用支出', icon: 'expense', ...money, finance: { index: 1, type: 'teamexpense' }, ...needsPageRight('expense') },
  { text: '应收款项', icon: 'receivable', ...money, finance: { index: 2, type: 'teamReceivables' }, ...needsPageRight('receivables') },
  {
    text: '实收记录',
    icon: 'received',
    ...money,
    finance: { index: 3, type: 'teamReceivablesRecord' },
    ...needsPageRight('receivablesRecord'),
  },
  invite,
  timer,
]
const firm: Shortcut[] = [
  ...creationShortcuts,
  { ...payment, query: { linktype: 1 }, ...needsRight('addReceivables') },
  { ...library, ...needsPageRight('knowledge') },
  teamSchedule,
  { text: 'OA审批', icon: 'approval', path: 'packageFirm/firm-list/index', query: { tab: 1 } },
  { text: '我的收款', icon: 'my-receipts', ...money, path: 'packageFinance/receipts/receiptsMy', ...needsPageRight('receiptsMy') },
  { text: '我的支出', icon: 'my-expenses', ...money, path: 'packageFinance/expense/my', ...needsPageRight('expenseMy') },
  { text: '我的立项', icon: 'my-projects', path: 'packageFinance/contract/contractProject', ...needsRight('ProjectApply') },
  { text: '我的立案', icon: 'my-filings', path: 'packageFinance/contract/contractCase', ...needsRight('caseApply') },
  invite,
  timer,
]

const PAGE_SIZE = 8

/** The shortcuts of a space, page by page; signed out, the personal ones without the timer. */
export function shortcutPages(space: SpaceType | undefined, isSignedIn: boolean): Shortcut[][] {
  if (!isSignedIn) return [personal.filter((shortcut) => shortcut !== timer)]
  if (space !== 2 && space !== 3) return [personal]
  const all = space === 2 ? team : firm
  return [all.slice(0, PAGE_SIZE), all.slice(PAGE_SIZE)]
}
