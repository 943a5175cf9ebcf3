import { matterTarget, type PageTarget } from '../matters/matters.ts'

/** A notice as the server sends it: `data` is the JSON text of a record with the codes of its target. */
export interface AppMessage {
  type: number
  action: string
  data: string
  status?: number
}

type TargetCodes = Partial<
  Record<
    'id' | 'case_code' | 'pr_code' | 'code' | 'rcode' | 'record_rcode' | 'linktype' | 'notice_id' | 'repeat_modify_date' | 'org_id',
    string
  >
>

/** The record in `data`; empty if the JSON is damaged. */
export function noticeDetails({ data }: Pick<AppMessage, 'data'>): Record<string, string | undefined> {
  try {
    return JSON.parse(data) ?? {}
  } catch {
    return {}
  }
}

const requestTarget = (code = '', type: number | string = ''): PageTarget => ({
  path: 'packageFirm/firm-detail/index',
  query: { code, type },
})
/** An item opens in its own organisation, a repeating one on the day that the notice is about. */
const scheduleItemTarget = (code = '', { repeat_modify_date, org_id }: TargetCodes): PageTarget => ({
  path: 'packageOther/calendar/create',
  query: { code, ...(repeat_modify_date && { repeat_modify_date }), ...(org_id && { org_id }) },
})

const targets: Record<number, (codes: TargetCodes) => PageTarget> = {
  1: ({ id = '', case_code = '' }) => matterTarget(1, id, case_code),
  2: ({ id = '', pr_code = '' }) => matterTarget(2, id, pr_code),
  3: ({ id = '', code = '' }) => matterTarget(3, id, code),
  4: ({ rcode, ...codes }) => scheduleItemTarget(rcode, codes),
  11: ({ code, linktype }) => requestTarget(code, linktype),
  12: ({ code }) => requestTarget(code, 2),
  13: ({ code }) => requestTarget(code, 3),
  14: ({ code }) => requestTarget(code, 4),
  15: ({ code }) => requestTarget(code, 5),
  17: ({ code }) => requestTarget(code, 7),
  21: ({ notice_id: id = '' }) => ({ path: 'packageOther/announce-detail/index', query: { id } }),
  31: ({ record_rcode, ...codes }) => scheduleItemTarget(record_rcode, codes),
}

/** The page of a notice; none for an unknown type or a notice that does not name its target. */
export function noticeTarget(notice: AppMessage): PageTarget | undefined {
  const target = targets[Number(notice.type)]?.(noticeDetails(notice))
  return target && Object.values(target.query).every((value) => value !== '') ? target : undefined
}

export const isAboutSchedule = ({ type }: AppMessage) => [4, 31].includes(Number(type))

/** A notice that tells of a deletion has nothing left to open. */
export const isAboutDeletion = ({ action }: AppMessage) => action.startsWith('删除')
