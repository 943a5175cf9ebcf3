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

const toSlashedDay = (day: string | undefined) => (day ?? '').slice(0, 10).replaceAll('-', '/')
const toPeriodText = (from: string, to: string) => `${toSlashedDay(from)} - ${toSlashedDay(to)}`

const clientColours: Record<number, Colour> = { 1: 'green', 2: 'amber', 3: 'blue', 4: 'red' }

/** The line about the filing. Organisations that are no firms have none. */
function filingFacts(name: string, unfiledText: string, { firmcase_info }: MatterInfos[1 | 2], isInFirm: boolean): Summary['facts'] {
  if (!isInFirm) return []
  return [
    firmcase_info ? { name, text: firmcase_info.status_text, colour: approvalColours[firmcase_info.status] } : { name, text: unfiledText },
  ]
}

export const summaries: { [K in MatterType]: (matter: MatterInfos[K], inFirm: boolean) => Summary } = {
  1: (matter, isInFirm) => ({
    tag: matter.g_status_text,
    colour: 'green',
    title: matter.type_text,
    day: toSlashedDay(matter.pr_time),
    facts: [
      { name: '案由', text: matter.anyou },
      { name: '程序', text: matter.process_text },
      ...filingFacts('律所立案', '未立案', matter, isInFirm),
      { name: '案号', text: matter.anhao },
    ],
  }),
  2: (matter, isInFirm) => ({
    ...(matter.pr_status === 1 ? { tag: '进行中', colour: 'green' } : { tag: '已结束' }),
    title: matter.pr_type_text,
    facts: [
      { name: '客户', text: matter.cl_name },
      { name: '经费', text: Number(matter.funding) ? `${matter.funding}元` : '' },
      ...filingFacts('律所立项', '未立项', matter, isInFirm),
      { name: '周期', text: toPeriodText(matter.start_time, matter.end_time) },
    ],
  }),
  3: (matter) => ({
    tag: matter.mark_text,
    title: matter.name,
    facts: [
      { name: '时间', text: toPeriodText(matter.c_start_time, matter.c_end_time) },
      { name: '状态', text: matter.type_text, colour: clientColours[matter.type] },
      { name: '跟进人', text: matter.follower_text },
    ],
  }),
}
