import type { MatterType } from '@/domain/matters/matters'
import type { MoneyName } from './lists'

/** The name of a right. 1: the app offers it to everybody, and only the server checks. */
type Right = string | 1

export interface MoneyTab {
  name: MoneyName
  text: string
  view: string
  add: string
  edit: Right
  remove: Right
}
const tab = (name: MoneyName, text: string, view: string, add: string, edit: Right = 1, remove: Right = 1): MoneyTab => ({
  name,
  text,
  view,
  add,
  edit,
  remove,
})

/** The money of each kind of matter, with the rights to see, add, change and delete it. */
export const moneyTabs: Record<MatterType, MoneyTab[]> = {
  1: [
    tab('expense', '案件支出', 'viewCaseExpense', 'addCaseExpense'),
    tab('receivable', '案件收款', 'viewCaseReceive', 'addCaseReceive', 'editCaseReceive', 'delCaseReceive'),
    tab('distribution', '收入分配', 'viewCaseDistribution', 'addCaseDistribution'),
  ],
  2: [
    tab('expense', '项目支出', 'viewProjectExpense', 'addProjectExpense', 'editProjectExpense', 'delProjectExpense'),
    tab('receivable', '项目收款', 'viewProjectReceive', 'addProjectReceive', 'delProjectReceive', 'delProjectReceive'),
    tab('invoice', '发票管理', 'viewProjectInvioce', 'addProjectInvioce'),
    tab('distribution', '收入分配', 'viewProjectDistribution', 'addProjectDistribution'),
  ],
  3: [
    tab('expense', '客户支出', 'viewClientExpense', 'addClientExpense', 'editProjectExpense', 'delClientExpense'),
    tab('receivable', '客户收款', 'viewClientReceive', 'addClientReceive', 'editClientReceive', 'delClientReceive'),
    tab('invoice', '发票管理', 'viewClientInvioce', 'addClientInvioce'),
    tab('distribution', '收入分配', 'viewClientDistribution', 'addClientDistribution'),
  ],
}
