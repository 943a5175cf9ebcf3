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
  allowed?: () => boolean
}

const page = (...names: string[]) => ({ allowed: () => names.some((name) => ACA(name, 'page')) })
const action = (name: string) => ({ allowed: () => ACA(name) })

const beginnings: Shortcut[] = [
  { text: '新建案件', icon: 'new-case', path: 'packageHome/pages/case/create', ...action('addCase') },
  { text: '新建项目', icon: 'new-project', path: 'packageHome/pages/project/create', ...action('addProject') },
  { text: '新建客户', icon: 'new-client', path: 'packageHome/pages/client/create', ...action('addClient') },
  { text: '新建日程', icon: 'new-schedule', path: 'packageOther/calendar/create', ...action('addCalendarProcess') },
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
  ...page('calendarTeamWeek', 'calendarTeamDay'),
}
const invite: Shortcut = { text: '邀请成员', icon: 'invite', path: 'packageFirm/member-manage/index', ...action('inviteMember') }
const timer: Shortcut = { text: '计时器', icon: 'timer' }

const personal: Shortcut[] = [
  ...beginnings,
  payment,
  library,
  { text: '个人名片', icon: 'my-card', path: 'packageOther/card/index' },
  { text: '费用计算', icon: 'calculator', path: 'packageOther/tool/index', query: { tab: 1 } },
  timer,
]
const money = { colour: 'amber' } as const
const team: Shortcut[] = [
  ...beginnings,
  { ...payment, query: { linktype: 1 } },
  { ...library, ...page('knowledge') },
  teamSchedule,
  { text: '团队名片', icon: 'team-card', path: 'packageFirm/team-card/info' },
  { text: '费用支出', icon: 'expense', ...money, finance: { index: 1, type: 'teamexpense' }, ...page('expense') },
  { text: '应收款项', icon: 'receivable', ...money, finance: { index: 2, type: 'teamReceivables' }, ...page('receivables') },
  { text: '实收记录', icon: 'received', ...money, finance: { index: 3, type: 'teamReceivablesRecord' }, ...page('receivablesRecord') },
  invite,
  timer,
]
const firm: Shortcut[] = [
  ...beginnings,
  { ...payment, query: { linktype: 1 }, ...action('addReceivables') },
  { ...library, ...page('knowledge') },
  teamSchedule,
  { text: 'OA审批', icon: 'approval', path: 'packageFirm/firm-list/index', query: { tab: 1 } },
  { text: '我的收款', icon: 'my-receipts', ...money, path: 'packageFinance/receipts/receiptsMy', ...page('receiptsMy') },
  { text: '我的支出', icon: 'my-expenses', ...money, path: 'packageFinance/expense/my', ...page('expenseMy') },
  { text: '我的立项', icon: 'my-projects', path: 'packageFinance/contract/contractProject', ...action('ProjectApply') },
  { text: '我的立案', icon: 'my-filings', path: 'packageFinance/contract/contractCase', ...action('caseApply') },
  invite,
  timer,
]

const PAGE = 8

/** The shortcuts of a space, page by page; signed out, the personal ones without the timer. */
export function shortcutPages(space: SpaceType | undefined, signedIn: boolean): Shortcut[][] {
  if (!signedIn) return [personal.filter((shortcut) => shortcut !== timer)]
  if (space !== 2 && space !== 3) return [personal]
  const all = space === 2 ? team : firm
  return [all.slice(0, PAGE), all.slice(PAGE)]
}
