import { api } from '@/api'
import { saveItem } from '@/components/schedule/changes'
import type { Query } from '@/container'
import type { FormFile } from '@/domain/files/attachments'
import type { RepeatScope } from '@/domain/schedule/repeat/choices'
import { type TimeParts, toTimeParts, withTimes } from '@/domain/schedule/timeParts'
import { timeText } from '@/domain/time/times'
import type { Colleague } from './people'

export interface SubTask {
  id: number
  content: string
  /** 1 done. */
  status: 0 | 1
  /** Ids and names of those who do it, joined by commas. */
  host: string
  host_text: string
}
export interface StoredItem {
  id: number
  rcode: string
  htime: number
  endtime: number
  time_cost: number
  assit: string
  remind_time: string
  color: string
  repeat_rule: string
  repeat_id: number
  related_process_id: number
  stage_name: string
  /** The user's rights. People who only take part may see neither the matter nor its procedures. */
  may_edit?: 0 | 1
  may_comment?: 0 | 1
  may_open_link?: 0 | 1
  process_text?: string
  /** The organisation that keeps it. */
  org_id: number
  linkid_id_info: { linkid_text?: string; pr_name?: string; name?: string }
  teammembers_list: Colleague[]
  case_file: FormFile[]
  record_sub: SubTask[]
}

export const assistantsIn = ({ assit }: StoredItem) => assit.split(',').filter(Boolean).map(Number)
export const timesIn = ({ htime, endtime }: StoredItem) => ({ htime: timeText(htime), endtime: timeText(endtime) })

/** The item on the server, on the day on which its page shows it. Both may move while the page is open. */
export function useStoredItem({ code = '', repeat_modify_date = '' }: Query) {
  let day = repeat_modify_date.replaceAll('/', '-')
  /** The times on the server: a colleague may have moved the item since it was shown. */
  let latestTimes: TimeParts | undefined
  /** A save of several days that got no answer. */
  let unansweredSave: { data: Record<string, unknown>; rcode: string } | undefined

  const fetchItem = () => api.record.getDetail<StoredItem>(code, { repeat_modify_date: day })

  /** The lost save may have moved the series. Sent again as it was, it counts once, and later changes start from there. */
  async function repeatSave({ data, rcode }: NonNullable<typeof unansweredSave>) {
    const answer = await saveItem({ ...data }, rcode)
    unansweredSave = undefined
    if (answer.code === 0 && data.htime) day = String(data.htime).slice(0, 10)
  }

  async function load() {
    if (unansweredSave) await repeatSave(unansweredSave)
    const answer = await fetchItem()
    if (answer.code !== 0) return answer
    latestTimes = toTimeParts({ ...answer.data, ...timesIn(answer.data) })
    return { ...answer, data: { ...answer.data, ...latestTimes } }
  }

  /** `formTimes` are the times that the form shows, `scope` the days of a series that the change reaches. */
  async function save(rcode: string, changes: Record<string, unknown>, formTimes: TimeParts, scope?: RepeatScope) {
    const scopeFields = scope && { repeat_modify_type: scope, repeat_modify_date: day }
    const data = { ...withTimes(changes, latestTimes ?? formTimes), ...scopeFields }
    unansweredSave = scope && scope > 1 ? { data, rcode } : undefined
    const answer = await saveItem({ ...data }, rcode)
    unansweredSave = undefined
    return answer
  }
  return { fetchItem, load, save }
}
