import { computed, ref } from 'vue'
import type { Envelope, ListPage } from '@/api'
import { usePagedList } from '@/components/list/pagedList'
import { onShow } from '@/container'
import { chosenInMenu, type Filter, type FilterMenu, type FilterSection, filterOf, filterQuery, isNarrowed } from '@/domain/lists/filter'
import { compareFormData, deepClone } from '@/utils'

/** A list of the money: what it asks for, and how it can be filtered. */
export interface MoneyListDescription<Row> {
  ask: (query: Record<string, unknown>) => Promise<Envelope<ListPage<Row>>>
  /** What tells its rows apart, where their ids alone do not. */
  idOf?: (row: Row) => string | number
  pageSize?: number
  /** Travels with every request, whatever the filter says. */
  fixed?: Record<string, unknown>
  menus?: FilterMenu[]
  panel: FilterSection[]
  /** What is sought when the list opens. */
  start?: Filter
  /** What "重置" leaves. */
  left?: Filter | ((filter: Filter) => Filter)
  /** What the panel's "确定" puts back. */
  kept?: (filter: Filter) => Filter
  /** How many people can be chosen, and whether they are asked for only once. */
  people?: { pageSize?: number; once?: boolean }
  /** Whatever loads it anew applies what was entered in the panel; elsewhere that waits for "确定". */
  appliesOnReload?: boolean
}

/** Menus and panel write one filter. It counts from the next load of the first page on, for all pages behind it. */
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
        // A "是" that nobody has chosen here says what it is about.
        const title = told?.label.length === 1 && start[menu.field] ? `${menu.title}：${told.label}` : (told?.label ?? menu.title)
        return { ...menu, title, choices, chosen: choices.find(({ value }) => value === wanted) }
      }),
    ),
    narrowed: computed(() => isNarrowed(inForce.value, menus, panel, start)),
    apply,
    /** Asks again: after a change, and on every return. */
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
