import { readAddress, type Values } from './address'
import { navigateBack, navigateTo, redirectTo, reLaunch, switchTab } from './stack'

const routers = {
  calendar: 'packageOther/calendar/create',
  card: 'packageOther/card/index',
  webview: 'packageOther/webview/index',
  approve: 'packageFirm/firm-list/index',
}
const operations = { navigateTo, redirectTo, reLaunch, switchTab, navigateBack }

export interface LinkTarget {
  /** A ready-made address, with or without a query of its own. */
  url?: string
  router?: string
  routerType?: string
  data?: Values
}

const ownValue = <T extends object>(table: T, name: string) => (Object.hasOwn(table, name) ? table[name as keyof T] : undefined)

/** Opens a page by its address or router name; the target may come from outside, so only known names count. */
export function linkTo({ url, router, routerType = 'navigateTo', data }: LinkTarget): void {
  const openPage = ownValue(operations, routerType)
  const target = url || ownValue(routers, router ?? '')
  if (openPage === navigateBack) void navigateBack()
  else if (openPage && target) {
    const { path, query } = readAddress(target)
    // `data` may hold all fields of a notification: the values in its address override them.
    void openPage(path, { ...data, ...query })
  }
}
