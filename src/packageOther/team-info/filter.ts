export interface Department {
  id: number
  name: string
  children?: Department[]
}

export const kinds = ['全部类型', '案件', '项目', '客户']

/** What is sought in the log; nothing for everything. */
export interface Sought {
  linktype: number
  start_time: string
  end_time: string
  departments: Department[]
  members: number[]
}
export const noFilter = (): Sought => ({ linktype: 0, start_time: '', end_time: '', departments: [], members: [] })
