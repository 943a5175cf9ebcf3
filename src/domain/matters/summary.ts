import { approvalColours } from '@/domain/approvals/states'
import type { MatterType } from './matters'
import type { MatterInfos } from './records'

type Colour = 'green' | 'amber' | 'blue' | 'red'

/** The texts of the card on top of a matter's page. */
export interface Summary {
  tag: string
  colour?: Colour
  title: string
  day?: string
  facts: { name: string; text: string; colour?: Colour }[]
}

const slashed = (day: string | undefined) => (day ?? '').slice(0, 10).replaceAll('-', '/')
const period = (from: string, to: string) => `${slashed(from)} - ${slashed(to)}`

const clientColours: Record<number, Colour> = { 1: 'green', 2: 'amber', 3: 'blue', 4: 'red' }

/** The line about the filing. Organisations that are no firms have none. */
function filing(name: string, without: string, { firmcase_info }: MatterInfos[1 | 2], inFirm: boolean): Summary['facts'] {
  if (!inFirm) return []
  return [
    firmcase_info ? { name, text: firmcase_info.status_text, colour: approvalColours[firmcase_info.status] } : { name, text: without },
  ]
}

export const summaries: { [K in MatterType]: (matter: MatterInfos[K], inFirm: boolean) => Summary } = {
  1: (it, inFirm) => ({
    tag: it.g_status_text,
    colour: 'green',
    title: it.type_text,
    day: slashed(it.pr_time),
    facts: [
      { name: '案由', text: it.anyou },
      { name: '程序', text: it.process_text },
      ...filing('律所立案', '未立案', it, inFirm),
      { name: '案号', text: it.anhao },
    ],
  }),
  2: (it, inFirm) => ({
    ...(it.pr_status === 1 ? { tag: '进行中', colour: 'green' } : { tag: '已结束' }),
    title: it.pr_type_text,
    facts: [
      { name: '客户', text: it.cl_name },
      { name: '经费', text: Number(it.funding) ? `${it.funding}元` : '' },
      ...filing('律所立项', '未立项', it, inFirm),
      { name: '周期', text: period(it.start_time, it.end_time) },
    ],
  }),
  3: (it) => ({
    tag: it.mark_text,
    title: it.name,
    facts: [
      { name: '时间', text: period(it.c_start_time, it.c_end_time) },
      { name: '状态', text: it.type_text, colour: clientColours[it.type] },
      { name: '跟进人', text: it.follower_text },
    ],
  }),
}
