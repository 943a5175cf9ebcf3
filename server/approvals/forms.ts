import type { RequestRecord } from '../../src/domain/approvals/facts.ts'
import { requestKinds } from '../../src/domain/approvals/kinds.ts'
import { type Call, withMessage } from '../call.ts'
import { selectableMattersIn } from '../matters/access/scope.ts'
import { tableNames } from '../matters/matters.ts'
import { yuan } from '../money/money.ts'
import { mainOrgOf, type Org, orgs } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { readDay, readFen, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { oneOf, queryLongList, queryRows } from '../storage/db.ts'
import { checkContract, coverMoney, updateCoveredAmount } from './coveredMoney.ts'
import { changeStatus, finishRequestChange } from './engine.ts'
import { filings, toFilingDetails } from './filings.ts'
import { createRequest } from './newRequest.ts'
import {
  allowedRequestActions,
  canDeleteRequest,
  canReadRequest,
  needEditable,
  type Request,
  removeRequest,
  requestOf,
  requests,
  statusTexts,
} from './requests.ts'
import { readRuleId, ruleChoices, rules } from './rules.ts'

/** Requests that are no matter's own: a seal (2), an invoice (3), a reimbursement (4), a payment (5). */
type Kind = 2 | 3 | 4 | 5

const toChoices = (...names: string[]) => Object.fromEntries(names.map((name, at) => [at + 1, name]))
const sealTypes = toChoices('公章', '合同专用章', '财务专用章', '发票专用章', '法定代表人章')
const accountTypes = { 0: '其它', 1: '支付宝', 2: '个人网银', 3: '对公账户' }

interface Form {
  /** Required fields with their labels. */
  required: Record<string, string>
  /** Kept as typed. */
  fields: string[]
  /** Choices with their labels: for `type` the answer also has `type_text`. */
  choices?: Record<string, Record<string, string>>
  day?: string
  money?: boolean
}
const forms: Record<Kind, Form> = {
  2: { required: { title: '申请事项', num: '盖章份数' }, fields: ['num'], choices: { type: sealTypes } },
  3: {
    required: { title: '抬头名称', amount: '开票金额' },
    fields: ['rate', 'content', 'mark'],
    choices: {
      bill_type: toChoices('到账开票', '预开票'),
      title_type: toChoices('个人', '单位'),
      type: toChoices('增值税专用', '增值税普通'),
      electronic_type: toChoices('电子发票', '纸质发票'),
    },
    money: true,
  },
  4: {
    required: { title: '费用名称', amount: '金额', hdate: '发生日期' },
    fields: ['mark'],
    day: 'hdate',
    money: true,
  },
  5: {
    required: {
      title: '付款事由',
      amount: '付款总额',
      paydate: '支出日期',
      acount_type: '收款账户类型',
      acount_name: '账户名',
      acount_num: '账号',
    },
    fields: ['acount_name', 'acount_num', 'acount_bankname', 'acount_bankarea', 'paymark'],
    choices: { acount_type: accountTypes },
    day: 'paydate',
    money: true,
  },
}

/** Reads the form. Fields not in the request keep their value. */
function readForm(kind: Kind, { data }: Call, previousRequest?: Request): Partial<Request> {
  const { required, fields, choices = {}, day: dayField, money } = forms[kind]
  for (const [name, label] of Object.entries(required))
    if (previousRequest && data[name] === undefined ? false : !data[name]?.trim()) refuse(`${label}不可为空`)
  const fieldNames = [...fields, ...Object.keys(choices), ...(dayField ? [dayField] : [])].filter((name) => data[name] !== undefined)
  const form = Object.fromEntries(fieldNames.map((name) => [name, name === dayField ? readDay(data[name]!.slice(0, 10)) : data[name]!]))
  for (const [name, words] of Object.entries(choices)) if (form[name] && !Object.hasOwn(words, form[name])) refuse('提交的内容格式有误')
  return {
    ...(data.title !== undefined && { title: data.title.trim() }),
    ...(money && data.amount !== undefined && { amount: readFen(data.amount) }),
    form: { ...previousRequest?.form, ...form },
  }
}

/** The passed filing that a form links. It must belong to the organisation that decides the request. */
function readFilingLink({ data, user }: Call, home: Org): { filing_id: number } {
  if (!readInteger(data.linktype, { to: 2 })) return { filing_id: 0 }
  const filing = filings.get(data.linkid ?? '')
  if (!filing || !canReadRequest(filing, user)) refuse('请选择关联')
  if (filing!.org_id !== mainOrgOf(home).id) refuse('关联的案件或项目属于其他组织，请切换空间后再申请')
  return filing!.status === 2 ? { filing_id: filing!.id } : refuse('关联的案件或项目尚未通过审批')
}

/** A request as lists and its own page show it. */
export function toRequestDetails(request: Request): RequestRecord {
  const { kind, form, levels: _levels, filing_id, amount, add_uid, rule_id, ...otherFields } = request
  const filing = filings.get(filing_id)
  const words = Object.entries(forms[kind as Kind]?.choices ?? {}).map(([name, texts]) => [`${name}_text`, texts[form[name] ?? ''] ?? ''])
  const applicant = users.get(add_uid)?.real_name ?? ''
  return {
    ...otherFields,
    ...form,
    ...Object.fromEntries(words),
    rule_id,
    add_uid,
    add_uid_text: applicant,
    uid_text: applicant,
    amount: yuan(amount ?? 0),
    status_text: statusTexts[request.status],
    rule_id_text: rules.get(rule_id)?.name ?? '',
    linktype: filing?.linktype ?? 0,
    linkid: filing?.id ?? 0,
    case_name: filing?.title ?? '',
    firm_anhao: filing?.firm_anhao ?? '',
    ...(filing && { linkinfo: { case_name: filing.title, firm_anhao: filing.firm_anhao } }),
  }
}

/** Passed filings that a request can link: those of the matter or client in `linkid`, else all that the user can choose. */
function linkChoices(call: Call) {
  const { data, user } = call
  if (!data.linkid) return selectableFilings(call)
  const latestPassed = { status: 2 as const, latest: 1 }
  const linkedFilings = data.linktype
    ? filings.all({ ...latestPassed, linktype: Number(data.linktype) as 1, linkid: readInteger(data.linkid) })
    : filingsOfClient(readInteger(data.linkid))
  return linkedFilings.filter((filing) => canReadRequest(filing, user)).map(toFilingDetails)
}
/** Filings that the user has made, and those of the matters on which the user works. */
function selectableFilings({ user, org }: Call) {
  const ofMatters = ([1, 2] as const).map((type) => {
    const { text, values } = selectableMattersIn(org, type, user)
    return { text: `linktype = ${type} AND linkid IN (SELECT id FROM ${tableNames[type]} WHERE ${text})`, values }
  })
  const { text, values } = oneOf({ text: 'add_uid = ?', values: [user.id] }, ...ofMatters)
  return queryLongList<{ id: number; linktype: number; case_name: string }>(
    ['id', 'linktype', 'case_name'],
    `SELECT id, linktype, title AS case_name FROM requests WHERE kind = 1 AND status = 2 AND latest = 1 AND org_id = ? AND ${text} ORDER BY id DESC`,
    [mainOrgOf(org).id, ...values],
  )
}
/** Passed filings of a client's cases and projects. */
const filingsOfClient = (id: number) =>
  queryRows<{ id: number }>(
    `SELECT id FROM requests WHERE kind = 1 AND status = 2 AND latest = 1 AND
     ((linktype = 1 AND linkid IN (SELECT id FROM cases WHERE cl_id = ? OR link_pr IN (SELECT id FROM projects WHERE cl_id = ?))) OR (linktype = 2 AND linkid IN (SELECT id FROM projects WHERE cl_id = ?)))
     ORDER BY id DESC LIMIT 500`,
    [id, id, id],
  ).map(({ id: filing }) => filings.get(filing)!)

/** Handlers for one kind of request. */
export function formHandlers(kind: Kind) {
  const { word } = requestKinds[kind]
  /** The form of a reimbursement sends no status: its only button submits. */
  const requestedStatus = ({ data }: Call) => data.status ?? (kind === 4 ? '1' : undefined)
  const requestDetail = (call: Call) => {
    const request = requestOf(call, kind, call.id)
    // The page shows `updated_at` as the time of the request.
    return { [word]: { ...toRequestDetails(request), updated_at: request.created_at, ...allowedRequestActions(request, call.user) } }
  }
  return {
    look: requestDetail,
    create: (call: Call) => ({ reviewrule_arr: ruleChoices(call.org), link_arr: linkChoices(call), type_arr: sealTypes }),
    edit(call: Call) {
      const request = requestOf(call, kind, call.id)
      const data = toRequestDetails(request)
      return {
        [word]: data,
        data,
        reviewrule_arr: ruleChoices(orgs.get(request.org_id)!),
        link_arr: linkChoices({ ...call, org: orgs.get(request.org_id)!, data: {} }),
        type_arr: sealTypes,
      }
    },
    save: {
      create(call: Call) {
        const request = createRequest(call, kind, call.org, { ...readForm(kind, call), ...readFilingLink(call, call.org) })
        coverMoney(call, request)
        finishRequestChange(call, request, requestedStatus(call))
        return withMessage('保存成功', { code: request.code })
      },
      update(call: Call) {
        const { status: _status, ...form } = call.data
        const request = requestOf(call, kind, call.id)
        if (!Object.keys(form).length) {
          changeStatus(call, kind)
          return withMessage('操作成功')
        }
        needEditable(call, request)
        const filing = form.linktype === undefined ? {} : readChangedFilingLink(call, request)
        const rule = form.rule_id === undefined ? {} : { rule_id: readRuleId(orgs.get(request.org_id)!, form.rule_id, request.rule_id) }
        requests.update(request.id, { ...readForm(kind, call, request), ...filing, ...rule })
        if (form.amount !== undefined) updateCoveredAmount(requests.get(request.id)!)
        if ('filing_id' in filing) checkContract(requests.get(request.id)!)
        finishRequestChange(call, request, requestedStatus(call))
        return withMessage('保存成功')
      },
    },
    remove: removalHandler(kind),
  }
}
/** An unchanged link is not checked again: the filing may have changed since. */
const readChangedFilingLink = (call: Call, request: Request) =>
  request.filing_id && readInteger(call.data.linkid) === request.filing_id ? {} : readFilingLink(call, orgs.get(request.org_id)!)

export const removalHandler = (kind: Request['kind']) => (call: Call) => {
  const request = requestOf(call, kind, call.id)
  if (!canDeleteRequest(request, call.user)) refuse('无权限操作！')
  removeRequest(request)
  return withMessage('删除成功')
}
