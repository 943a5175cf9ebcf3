/** The jobs of people who handle a procedure, in the order of the picker. */
export const undertakerJobs = [
  '调解员',
  '仲裁员',
  '法官',
  '书记员',
  '法官助理',
  '办案民警',
  '检察官/公诉人',
  '鉴定人',
  '审判长',
  '审判员',
  '陪审员',
  '工作人员',
]

export interface Undertaker {
  id: number
  name: string
  job?: string
  phone?: string
  class?: string
  address?: string
  remark?: string
  related_process_id: number
  /** The procedure under both of its names; empty once it was deleted. */
  process_text?: string
  process_name?: string
}
