import type { Component } from 'vue'
import type { MatterType } from '@/domain/matters/matters'
import BasicTab from './basic/BasicTab.vue'

export interface DetailsTab {
  text: string
  value: number
  /** The page right that shows it; `true` for everybody. */
  right: string | true
  load: () => Promise<{ default: Component }>
}
const tab = (text: string, value: number, right: string | true, load: DetailsTab['load']): DetailsTab => ({ text, value, right, load })

/** Every details page opens with this tab, so it comes with the page. */
const basic = async () => ({ default: BasicTab })
const documents = () => import('./DocumentsTab.vue')
const activity = () => import('./activity/ActivityTab.vue')
const finance = () => import('./finance/FinanceTab.vue')
const linked = () => import('./LinkedTab.vue')

/** The tabs of each kind's details page. Projects and clients have their own rights and words, the widgets are shared. */
export const detailsTabs: Record<MatterType, DetailsTab[]> = {
  1: [
    tab('基本信息', 0, true, basic),
    tab('财务情况', 2, true, finance),
    tab('受理情况', 3, 'caseUnit', () => import('./court/CourtTab.vue')),
    tab('案件文档', 4, 'caseDocument', documents),
    tab('案件动态', 5, 'caseDynamic', activity),
  ],
  2: [
    tab('基本信息', 0, 'projectRecord', basic),
    tab('关联案件', 2, 'projectRelevancy', linked),
    tab('财务情况', 3, 'projectFinance', finance),
    tab('项目文档', 4, 'projectDocument', documents),
    tab('项目动态', 5, 'projectDynamic', activity),
  ],
  3: [
    tab('基本信息', 0, true, basic),
    tab('客户关联', 2, 'clientRelevancy', linked),
    tab('财务情况', 3, 'clientFinance', finance),
    tab('客户文档', 4, 'clientDocument', documents),
    tab('客户动态', 5, 'clientDynamic', activity),
  ],
}
