import { computed, ref } from 'vue'
import type { Envelope, ListPage } from '@/api'
import { usePagedList } from '@/components/list/pagedList'
import { onShow } from '@/container'
import {
  createFilter,
  type Filter,
  type FilterMenu,
  type FilterSection,
  filterQuery,
  isNarrowed,
  nextMenuValue,
} from '@/domain/lists/filter'
import { compareFormData, deepClone } from '@/utils'

/** A money list: its request and its filters. */
export interface MoneyListDescription<Row> {
  fetchPage: (query: Record<string, unknown>) => Promise<Envelope<ListPage<Row>>>
  /** The key of a row, if its `id` alone is not unique. */
  idOf?: (row: Row) => string | number
  pageSize?: number
  /** Sent with every request; overrides the filter. */
  fixedQuery?: Record<string, unknown>
  menus?: FilterMenu[]
  panel: FilterSection[]
  /** The filter when the list opens. */
  initialFilter?: Filter
  /** The filter after "重置". */
  resetFilter?: Filter | ((filter: Filter) => Filter)
  /** Filter values that "确定" in the panel always sets. */
  filterOnSubmit?: (filter: Filter) => Filter
  /** How many people the panel offers, and whether they are loaded only once. */
  people?: { pageSize?: number; loadOnce?: boolean }
  /** Every reload applies the entries in the panel. Otherwise only "确定" applies them. */
  appliesOnReload?: boolean
}

/** Menus and panel change the same `filter`. `apply` copies it to `appliedFilter`, which the requests for all pages use. */
export function useMoneyList<Row extends object>(description: MoneyListDescription<Row>) {
  const {
    fetchPage,
    pageSize = 10,
    fixedQuery,
    menus = [],
    panel,
    initialFilter = {},
    resetFilter = {},
    filterOnSubmit,
    appliesOnReload,
  } = description
  const idOf = description.idOf ?? ((row) => (row as { id: number }).id)
  const filter = ref(createFilter(menus, panel, initialFilter))
  const appliedFilter = ref<Filter>({})
  const list = usePagedList((page) => fetchPage({ page, pageSize, ...filterQuery(appliedFilter.value, panel), ...fixedQuery }), idOf)

  function apply() {
    const newFilter = deepClone(filter.value)
    const isSame = compareFormData(newFilter, appliedFilter.value)
    appliedFilter.value = newFilter
    return isSame ? list.reload() : list.restart()
  }
  void apply()
  const reload = () => (appliesOnReload ? apply() : list.reload())
  onShow(() => void reload())

  return {
    list,
    idOf,
    filter,
    menus: computed(() =>
      menus.map((menu) => {
        const choices = menu.options.map(({ value, label }) => ({ value, name: label }))
        const appliedValue = appliedFilter.value[menu.field]
        const appliedOption = [...menu.options, ...(menu.extraOptions ?? [])].find(({ value }) => value && value === appliedValue)
        // A preset "是" alone says nothing: the menu's title stands before it.
        const title =
          appliedOption?.label.length === 1 && initialFilter[menu.field]
            ? `${menu.title}：${appliedOption.label}`
            : (appliedOption?.label ?? menu.title)
        const isAll = menu.hasAllOption && !appliedValue
        return { ...menu, title, choices, selected: isAll ? choices[0] : choices.find(({ value }) => value === appliedValue) }
      }),
    ),
    isFiltered: computed(() => isNarrowed(appliedFilter.value, menus, panel, initialFilter)),
    apply,
    /** Call it after a change. It also runs whenever the page is shown again. */
    reload,
    choose(menu: FilterMenu, value: string) {
      filter.value[menu.field] = nextMenuValue(menu, appliedFilter.value[menu.field], value)
      for (const field of menu.clearedFields ?? []) filter.value[field] = ''
      return apply()
    },
    reset: () => (filter.value = createFilter(menus, panel, typeof resetFilter === 'function' ? resetFilter(filter.value) : resetFilter)),
    submit() {
      Object.assign(filter.value, filterOnSubmit?.(filter.value))
      return apply()
    },
  }
}
