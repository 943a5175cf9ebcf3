export const contractStates = { 1: '未执行', 2: '履行中', 3: '已终止' } as const

/** A contract in the list of its project or client. */
export interface ContractCard {
  id: number
  code: string
  status: keyof typeof contractStates
  status_text: string
  title: string
  sign_at_text: string
  end_time_text: string
  cp_content: string
}
