import { api, type Envelope } from '@/api'

export interface CourtRecord {
  id: number
  status?: number
  /** The user collaborates from outside and has written this record: they may change and delete it. */
  is_own?: boolean
  [fact: string]: unknown
}

type Tag = [text: string, colour: string]
export interface CourtList {
  text: string
  load: (query: { cid: string }) => Promise<Envelope<{ data: CourtRecord[] }>>
  remove: (id: number) => Promise<Envelope<unknown>>
  question: string
  rights: { add: string; edit: string; remove: string }
  /** The page with the form for a record. */
  formPage: string
  /** The field with the record's name. `facts` holds further fields with their labels. */
  titleField: string
  facts: Record<string, string>
  /** By the record's state. */
  tags: Tag[]
}

/** The lists of preservations, hearings and enforcement. */
export const courtLists: CourtList[] = [
  {
    text: '财产保全',
    load: api.property.list,
    remove: api.property.deleted,
    question: '此操作将删除该保全信息, 是否继续?',
    rights: { add: 'addCaseProperty', edit: 'editCaseProperty', remove: 'delCaseProperty' },
    formPage: 'property/save',
    titleField: 'p_type_text',
    facts: { applicant: '申请人', respondent: '被申请人', bq_amount: '保全金额', cf_d_date: '查封到期日' },
    tags: [
      ['未执行', 'red'],
      ['执行中', 'amber'],
      ['已执行', 'green'],
    ],
  },
  {
    text: '庭审记录',
    load: api.trial.list,
    remove: api.trial.deleted,
    question: '此操作将删除该庭审记录, 是否继续?',
    rights: { add: 'addCaseTrial', edit: 'editCaseTrial', remove: 'editCaseTrial' },
    formPage: 'trail-records/save',
    titleField: 'type_text',
    facts: { lawyers_text: '出庭律师', start_time: '开庭日期', address: '开庭地址' },
    tags: [],
  },
  {
    text: '执行情况',
    load: api.execution.list,
    remove: api.execution.deleted,
    question: '此操作将删除该执行情况, 是否继续?',
    rights: { add: 'addExecution', edit: 'editExecution', remove: 'delExecution' },
    formPage: 'execution/save',
    titleField: 'type_text',
    facts: { anhao: '执行案号', zx_date: '申请执行日', unit: '受理单位' },
    tags: [
      ['未执行', 'red'],
      ['执行中', 'amber'],
      ['终止执行', ''],
      ['执行终结', 'green'],
    ],
  },
]
