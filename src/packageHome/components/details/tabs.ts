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
const loadBasicTab = async () => ({ default: BasicTab })
const loadDocumentsTab = () => import('./DocumentsTab.vue')
const loadActivityTab = () => import('./activity/ActivityTab.vue')
const loadFinanceTab = () => import('./finance/FinanceTab.vue')
const loadLinkedTab = () => import('./LinkedTab.vue')

/** The tabs of each kind's details page. Projects and clients have their own rights and words, the widgets are shared. */
export const detailsTabs: Record<MatterType, DetailsTab[]> = {
  1: [
    tab('基本信息', 0, true, loadBasicTab),
    tab('财务情况', 2, true, loadFinanceTab),
    tab('受理情况', 3, 'caseUnit', () => import('./court/CourtTab.vue')),
    tab('案件文档', 4, 'caseDocument', loadDocumentsTab),
    tab('案件动态', 5, 'caseDynamic', loadActivityTab),
  ],
  2: [
    tab('基本信息', 0, 'projectRecord', loadBasicTab),
    tab('关联案件', 2, 'projectRelevancy', loadLinkedTab),
    tab('财务情况', 3, 'projectFinance', loadFinanceTab),
    tab('项目文档', 4, 'projectDocument', loadDocumentsTab),
    tab('项目动态', 5, 'projectDynamic', loadActivityTab),
  ],
  3: [
    tab('基本信息', 0, true, loadBasicTab),
    tab('客户关联', 2, 'clientRelevancy', loadLinkedTab),
    tab('财务情况', 3, 'clientFinance', loadFinanceTab),
    tab('客户文档', 4, 'clientDocument', loadDocumentsTab),
    tab('客户动态', 5, 'clientDynamic', loadActivityTab),
  ],
}
