import type { FilterMenu, FilterSection } from '@/domain/lists/filter'
import { state } from '@/store'

/** Values, menus and panel sections that several money lists use. */
export const me = () => String(state.user_info.user?.id ?? '')
export const space = () => String(state.spaceData.id ?? '')

/** The permission to see the money records of all users, which also allows filtering by person. */
export const SEES_ALL = 'viewAllFundflow'

export const kinds = (deed = '') => ['案件', '项目', '客户'].map((word, at) => ({ value: String(at + 1), label: word + deed }))
export const kindMenu = (deed = ''): FilterMenu => ({ field: 'linktype', title: '关联类型', options: kinds(deed) })

export const kind = (deed = ''): FilterSection => ({ kind: 'one', field: 'linktype', title: '关联类型', options: kinds(deed) })
export const link = { kind: 'text', field: 'link_keyword', title: '关联对象', placeholder: '请输入关联对象' } satisfies FilterSection
export const keyword = { kind: 'text', field: 'keyword', title: '关键字', placeholder: '请输入关键字' } satisfies FilterSection
export const organisations = { kind: 'organisations', field: 'select_org_id', title: '所属组织' } satisfies FilterSection
export const title = { kind: 'text', field: 'title', title: '款项名称' } satisfies FilterSection
export const payee = { kind: 'person', field: 'uid', title: '收款人' } satisfies FilterSection
export const agreed = { kind: 'days', field: 'yd_time_range', title: '约定日期' } satisfies FilterSection
export const arrived = { kind: 'days', field: 'ss_time_range', title: '实收日期' } satisfies FilterSection
export const owed = { kind: 'amounts', field: 'amount_ys', title: '应收金额', oneEnd: true } satisfies FilterSection
export const received = { kind: 'amounts', field: 'amount_ss', title: '实收款金额', oneEnd: true } satisfies FilterSection
