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
  1: (request) => {
    const isCase = request.linktype === 1
    return [
      ['申请类型', isCase ? '立案' : '立项'],
      [isCase ? '案件类型' : '项目类型', request.type_text],
      ...(isCase ? [['案由', request.anyou] as Fact] : []),
      ['属于', request.extent],
      ['利益冲突', request.conflict_status_text],
      ['办案律师', request.host],
      ...(request.linkinfo ? [[isCase ? '关联案件' : '关联项目', request.linkinfo.name] as Fact] : []),
      ...(request.status === 2 ? [['律所案号', request.firm_anhao] as Fact] : []),
      ['备注', request.remark],
    ]
  },
  2: (request) => [
    ['申请类型', '盖章'],
    ['关联案件/项目', request.linkinfo?.case_name],
    ['盖章类型', request.type_text],
    ['盖章份数', request.num && `${request.num}份`],
    ['申请人', request.add_uid_text],
    ['申请时间', request.updated_at],
  ],
  3: (request) => [
    ['关联合同', linkedMatter(request)],
    ['案号', request.linkinfo && (request.linkinfo.firm_anhao || '暂无')],
    ['类别', String(request.bill_type) === '1' ? '到账开票' : '预开票'],
    ['抬头类型/名称', String(request.title_type) === '1' ? '个人' : '单位'],
    ['开票金额', request.amount],
    ['税率', request.rate],
    ['发票类型', request.type_text],
    ['发票形式', request.electronic_type_text],
    ['发票内容', request.content],
    ['申请人', request.add_uid_text],
    ['申请时间', request.updated_at],
    ['备注', request.mark],
  ],
  4: (request) => [
    ['金额', request.amount],
    ['发生日期', request.hdate],
    ['申请人', request.uid_text],
    ['申请时间', request.updated_at],
    ['关联合同', request.linkinfo?.case_name],
    ['审批流程', request.rule_id_text],
    ['案号', firmNumber(request, '暂无')],
    ['备注', request.mark],
  ],
  5: (request) => [
    ['付款事由', request.title],
    ['付款总额（元）', request.amount],
    ['支付日期', request.paydate],
    ['收款账户类型', request.acount_type_text],
    ['账户名', request.acount_name],
    ['账号', request.acount_num],
    ['银行名称', request.acount_bankname],
    ['银行所在地区', request.acount_bankarea],
    ['转账备注', request.paymark],
    ['关联合同', `${{ 1: '案件', 2: '项目' }[request.linktype] ?? '不关联'} ${request.linkinfo?.case_name ?? ''}`.trim()],
    ['案号', request.linkinfo?.firm_anhao],
  ],
  // The page puts `procedureFacts` before these.
  7: (request) => [
    ['关联合同', request.linkid ? request.linkinfo?.case_name : '未关联'],
    ['案号', firmNumber(request, '-')],
  ],
  8: (request) => [
    ['申请类型', '结案申请'],
    ['结案日期', request.j_time],
    ['结案状态', request.ja_status_text],
    ['申请人', request.add_uid_text],
    ['申请时间', request.created_at],
    ['备注', request.remark],
  ],
  9: (request) => [
    ['申请类型', '归档申请'],
    ['归档日期', request.g_time],
    ['档案保管地', request.g_address],
    ['申请人', request.add_uid_text],
    ['申请时间', request.created_at],
    ['备注', request.remark],
  ],
}

const typesWithText = ['MULTI_SELECT', 'SELECT', 'AREA']
/** The fields of a requested procedure, with texts in place of codes for choices and areas. */
export const procedureFacts = ({ fields, values, texts }: ProcedureSection): Fact[] =>
  fields.map(({ field, field_name, field_type }) => [field_name, typesWithText.includes(field_type) ? texts[field] : values[field]])
