import BusinessTab from './BusinessTab.vue'
import FinanceTab from './FinanceTab.vue'
import HearingTab from './HearingTab.vue'
import NoticeTab from './NoticeTab.vue'
import RenewalTab from './RenewalTab.vue'
import ScheduleTab from './ScheduleTab.vue'

/** The contents of the tabs, in their order. */
export const views = [ScheduleTab, HearingTab, NoticeTab, RenewalTab, FinanceTab, BusinessTab]
