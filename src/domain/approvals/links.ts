/** A case or project that the firm has taken on. */
export interface Filing {
  id: number
  linktype: 1 | 2
  /** The id of the case or project. */
  linkid: number
  case_name: string
  /** The names of its clients. */
  c_name: string
}

/** A request that may be linked to a case or project. */
export interface LinkedRequest {
  /** 0 none, 1 a case, 2 a project. */
  linktype: number
  case_name?: string
}
const matterWords: Record<number, string> = { 1: '案件', 2: '项目' }
export const linkWord = ({ linktype }: LinkedRequest) => matterWords[linktype] ?? '未关联'
export const linkedContract = (request: LinkedRequest) =>
  matterWords[request.linktype] ? `【${matterWords[request.linktype]}】${request.case_name ?? ''}` : '未关联'
