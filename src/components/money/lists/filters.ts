import type { FilterMenu, FilterSection } from '@/domain/lists/filter'
import { state } from '@/store'

/** Values, menus and panel sections that several money lists use. */
export const currentUserId = () => String(state.user_info.user?.id ?? '')
export const currentSpaceId = () => String(state.spaceData.id ?? '')

/** The permission to see the money records of all users, which also allows filtering by person. */
export const VIEW_ALL_RIGHT = 'viewAllFundflow'

export const kindOptions = (suffix = '') => ['案件', '项目', '客户'].map((word, at) => ({ value: String(at + 1), label: word + suffix }))
export const kindMenu = (suffix = ''): FilterMenu => ({ field: 'linktype', title: '关联类型', options: kindOptions(suffix) })

export const kind = (suffix = ''): FilterSection => ({ kind: 'one', field: 'linktype', title: '关联类型', options: kindOptions(suffix) })
export const link = { kind: 'text', field: 'link_keyword', title: '关联对象', placeholder: '请输入关联对象' } satisfies FilterSection
export const keyword = { kind: 'text', field: 'keyword', title: '关键字', placeholder: '请输入关键字' } satisfies FilterSection
export const organisations = { kind: 'organisations', field: 'select_org_id', title: '所属组织' } satisfies FilterSection
export const title = { kind: 'text', field: 'title', title: '款项名称' } satisfies FilterSection
export const payee = { kind: 'person', field: 'uid', title: '收款人' } satisfies FilterSection
export const agreedDays = { kind: 'days', field: 'yd_time_range', title: '约定日期' } satisfies FilterSection
export const receivedDays = { kind: 'days', field: 'ss_time_range', title: '实收日期' } satisfies FilterSection
export const receivableAmount = { kind: 'amounts', field: 'amount_ys', title: '应收金额', allowsOneEnd: true } satisfies FilterSection
export const receivedAmount = { kind: 'amounts', field: 'amount_ss', title: '实收款金额', allowsOneEnd: true } satisfies FilterSection
