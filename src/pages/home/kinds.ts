import { ACA, api } from '@/api'
import { toast } from '@/container'
import type { ListedCase } from '@/domain/approvals/caseGates'
import type { MatterType } from '@/domain/matters/matters'
import { contractDue, projectDue } from '@/domain/time/dueDate'

type Texts =
  | 'case_code'
  | 'case_name'
  | 'type_text'
  | 'process_text'
  | 'anyou'
  | 'c_amount'
  | 'pr_code'
  | 'pr_name'
  | 'pr_type_text'
  | 'start_time'
  | 'code'
  | 'name'
  | 'industry_text'
  | 'c_start_time'
  | 'end_time'
  | 'c_end_time'
  | 'related_worker'
  | 'firmcase_status_text'

/** A row of any of the three lists; each has the fields of its kind. */
export interface MatterRow extends ListedCase, Partial<Record<Texts, string | null>> {
  id: number
  degree: number
  record_list?: { text: string }[] | null
  /** The user's rights on this matter (`degree`: to mark it). The rows may belong to several organisations. */
  may?: string[]
}

export const hasRightOn = ({ may }: MatterRow, right: string) => (may ? may.includes(right) : right === 'degree' || ACA(right))
export const showMissingRight = () => toast('无权限操作！')

interface Fact {
  name: string
  text?: string | null
  red?: boolean
  /** Cut to one line: it may be long. */
  cut?: boolean
}

interface Card {
  /** The sign at the left: a word or an icon. */
  sign: { word?: string; icon?: string }
  tags: (string | null | undefined)[]
  facts: Fact[]
}

/** The differences between the three lists. */
interface ListKind {
  list: typeof api.case1.list
  save: typeof api.case1.save
  remove: typeof api.case1.del
  /** The values of `degree` for a lit flame and for one that is out. */
  litDegree: number
  unlitDegree: number
  searchHint: string
  /** The right and the word for having the firm take the matter on. */
  filing?: { right: string; word: string }
  card(row: MatterRow): Card
}

const staffFact = (name: string, text: MatterRow['related_worker']): Fact => ({ name, text, cut: true })
const dueFact = (name: string, { text, isNear }: ReturnType<typeof projectDue>): Fact => ({ name, text, red: isNear })

export const listKinds: Record<MatterType, ListKind> = {
  1: {
    list: api.case1.list,
    save: api.case1.save,
    remove: api.case1.del,
    litDegree: 2,
    unlitDegree: 1,
    searchHint: '案号/案件名称/当事人',
    filing: { right: 'caseApply', word: '立案申请' },
    card: ({ type_text, process_text, anyou, related_worker, c_amount }) => ({
      sign: { word: type_text?.slice(0, 2) },
      tags: [process_text, anyou],
      facts: [staffFact('办理人员', related_worker), { name: '案件标的', text: c_amount }],
    }),
  },
  2: {
    list: api.project.list,
    save: api.project.save,
    remove: api.project.deleted,
    litDegree: 2,
    unlitDegree: 1,
    searchHint: '项目名称/项目编号',
    filing: { right: 'ProjectApply', word: '立项申请' },
    card: ({ pr_type_text, related_worker, start_time, end_time, c_end_time }) => ({
      sign: { icon: 'project' },
      tags: [pr_type_text],
      facts: [
        staffFact('办理人员', related_worker),
        { name: '开始时间', text: start_time || '未设置' },
        dueFact('结束时间', projectDue(end_time || c_end_time)),
      ],
    }),
  },
  3: {
    list: api.client.list,
    save: api.client.save,
    remove: api.client.del,
    litDegree: 4,
    unlitDegree: 2,
    searchHint: '客户名称/编号/联系方式',
    card: ({ industry_text, related_worker, c_start_time, end_time, c_end_time }) => ({
      sign: { icon: 'client' },
      tags: [industry_text],
      facts: [
        { name: '合同起始日期', text: c_start_time || '未设置' },
        staffFact('跟进人', related_worker),
        dueFact('合同终止日期', contractDue(end_time || c_end_time)),
      ],
    }),
  },
}
