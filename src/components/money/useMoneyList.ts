import { computed, ref } from 'vue'
import type { Envelope, ListPage } from '@/api'
import { usePagedList } from '@/components/list/pagedList'
import { onShow } from '@/container'
import { chosenInMenu, type Filter, type FilterMenu, type FilterSection, filterOf, filterQuery, isNarrowed } from '@/domain/lists/filter'
import { compareFormData, deepClone } from '@/utils'

/** A money list: its request and its filters. */
export interface MoneyListDescription<Row> {
  ask: (query: Record<string, unknown>) => Promise<Envelope<ListPage<Row>>>
  /** The key of a row, if its `id` alone is not unique. */
  idOf?: (row: Row) => string | number
  pageSize?: number
  /** Sent with every request; overrides the filter. */
  fixed?: Record<string, unknown>
  menus?: FilterMenu[]
  panel: FilterSection[]
  /** The filter when the list opens. */
  start?: Filter
  /** The filter after "重置". */
  left?: Filter | ((filter: Filter) => Filter)
  /** Filter values that "确定" in the panel always sets. */
  kept?: (filter: Filter) => Filter
  /** How many people the panel offers, and whether they are loaded only once. */
  people?: { pageSize?: number; once?: boolean }
  /** Every reload applies the entries in the panel. Otherwise only "确定" applies them. */
  appliesOnReload?: boolean
}

/** Menus and panel change the same `filter`. `apply` copies it to `inForce`, which the requests for all pages use. */
export function useMoneyList<Row extends object>(description: MoneyListDescription<Row>) {
  const { ask, pageSize = 10, fixed, menus = [], panel, start = {}, left = {}, kept, appliesOnReload } = description
  const idOf = description.idOf ?? ((row) => (row as { id: number }).id)
  const filter = ref(filterOf(menus, panel, start))
  const inForce = ref<Filter>({})
  const list = usePagedList((page) => ask({ page, pageSize, ...filterQuery(inForce.value, panel), ...fixed }), idOf)

  function apply() {
    const wanted = deepClone(filter.value)
    const isSame = compareFormData(wanted, inForce.value)
    inForce.value = wanted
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
        const wanted = inForce.value[menu.field]
        const told = [...menu.options, ...(menu.brought ?? [])].find(({ value }) => value && value === wanted)
        // A preset "是" alone says nothing: the menu's title stands before it.
        const title = told?.label.length === 1 && start[menu.field] ? `${menu.title}：${told.label}` : (told?.label ?? menu.title)
        return { ...menu, title, choices, chosen: choices.find(({ value }) => value === wanted) }
      }),
    ),
    narrowed: computed(() => isNarrowed(inForce.value, menus, panel, start)),
    apply,
    /** Call it after a change. It also runs whenever the page is shown again. */
    reload,
    choose(menu: FilterMenu, value: string) {
      filter.value[menu.field] = chosenInMenu(menu, inForce.value[menu.field], value)
      for (const field of menu.empties ?? []) filter.value[field] = ''
      return apply()
    },
    reset: () => (filter.value = filterOf(menus, panel, typeof left === 'function' ? left(filter.value) : left)),
    submit() {
      Object.assign(filter.value, kept?.(filter.value))
      return apply()
    },
  }
}
