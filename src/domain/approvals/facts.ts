import type { ProcedureSection } from '../matters/procedures'
import type { ApprovalStatus } from './caseGates'
import type { RequestKind } from './kinds'

/** A request as its own page reads it. The fields of each kind stand side by side. */
export interface RequestRecord {
  id: number
  code: string
  /** Filings have `case_name` instead. */
  title?: string
  status: ApprovalStatus
  linktype: number
  linkid: number
  linkinfo?: { case_name?: string; name?: string; firm_anhao?: string; case_code?: string }
  is_lock?: 0 | 1
  may_edit?: 0 | 1
  [field: string]: unknown
}
export type Fact = [label: string, value: unknown]

const linkedMatter = ({ linktype, linkid, linkinfo }: RequestRecord) =>
  linkid ? `【${linktype === 1 ? '案件' : '项目'}】${linkinfo?.case_name ?? ''}` : '未关联'
const firmNumber = ({ linkid, linkinfo }: RequestRecord, none: string) => (linkid ? linkinfo?.firm_anhao : none)

/** The labels and values on the card of each kind. Filings of projects have no cause of action. */
export const requestFacts: Record<RequestKind, (it: RequestRecord) => Fact[]> = {
  1: (it) => {
    const isCase = it.linktype === 1
    return [
      ['申请类型', isCase ? '立案' : '立项'],
      [isCase ? '案件类型' : '项目类型', it.type_text],
      ...(isCase ? [['案由', it.anyou] as Fact] : []),
      ['属于', it.extent],
      ['利益冲突', it.conflict_status_text],
      ['办案律师', it.host],
      ...(it.linkinfo ? [[isCase ? '关联案件' : '关联项目', it.linkinfo.name] as Fact] : []),
      ...(it.status === 2 ? [['律所案号', it.firm_anhao] as Fact] : []),
      ['备注', it.remark],
    ]
  },
  2: (it) => [
    ['申请类型', '盖章'],
    ['关联案件/项目', it.linkinfo?.case_name],
    ['盖章类型', it.type_text],
    ['盖章份数', it.num && `${it.num}份`],
    ['申请人', it.add_uid_text],
    ['申请时间', it.updated_at],
  ],
  3: (it) => [
    ['关联合同', linkedMatter(it)],
    ['案号', it.linkinfo && (it.linkinfo.firm_anhao || '暂无')],
    ['类别', String(it.bill_type) === '1' ? '到账开票' : '预开票'],
    ['抬头类型/名称', String(it.title_type) === '1' ? '个人' : '单位'],
    ['开票金额', it.amount],
    ['税率', it.rate],
    ['发票类型', it.type_text],
    ['发票形式', it.electronic_type_text],
    ['发票内容', it.content],
    ['申请人', it.add_uid_text],
    ['申请时间', it.updated_at],
    ['备注', it.mark],
  ],
  4: (it) => [
    ['金额', it.amount],
    ['发生日期', it.hdate],
    ['申请人', it.uid_text],
    ['申请时间', it.updated_at],
    ['关联合同', it.linkinfo?.case_name],
    ['审批流程', it.rule_id_text],
    ['案号', firmNumber(it, '暂无')],
    ['备注', it.mark],
  ],
  5: (it) => [
    ['付款事由', it.title],
    ['付款总额（元）', it.amount],
    ['支付日期', it.paydate],
    ['收款账户类型', it.acount_type_text],
    ['账户名', it.acount_name],
    ['账号', it.acount_num],
    ['银行名称', it.acount_bankname],
    ['银行所在地区', it.acount_bankarea],
    ['转账备注', it.paymark],
    ['关联合同', `${{ 1: '案件', 2: '项目' }[it.linktype] ?? '不关联'} ${it.linkinfo?.case_name ?? ''}`.trim()],
    ['案号', it.linkinfo?.firm_anhao],
  ],
  // The page puts `procedureFacts` before these.
  7: (it) => [
    ['关联合同', it.linkid ? it.linkinfo?.case_name : '未关联'],
    ['案号', firmNumber(it, '-')],
  ],
  8: (it) => [
    ['申请类型', '结案申请'],
    ['结案日期', it.j_time],
    ['结案状态', it.ja_status_text],
    ['申请人', it.add_uid_text],
    ['申请时间', it.created_at],
    ['备注', it.remark],
  ],
  9: (it) => [
    ['申请类型', '归档申请'],
    ['归档日期', it.g_time],
    ['档案保管地', it.g_address],
    ['申请人', it.add_uid_text],
    ['申请时间', it.created_at],
    ['备注', it.remark],
  ],
}

const inWords = ['MULTI_SELECT', 'SELECT', 'AREA']
/** The fields of a requested procedure, with texts in place of codes for choices and areas. */
export const procedureFacts = ({ fields, values, texts }: ProcedureSection): Fact[] =>
  fields.map(({ field, field_name, field_type }) => [field_name, inWords.includes(field_type) ? texts[field] : values[field]])
