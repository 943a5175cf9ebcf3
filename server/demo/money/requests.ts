import type { ApprovalStatus } from '../../../src/domain/approvals/caseGates.ts'
import type { CaseType } from '../../../src/domain/matters/caseTypes.ts'
import { addDays } from '../../../src/domain/time/days.ts'
import { caseRequestTitle } from '../../approvals/caseRequests.ts'
import { notifyOfRequest } from '../../approvals/engine.ts'
import { copyParties } from '../../approvals/filings.ts'
import { type Request, requests, steps } from '../../approvals/requests.ts'
import { levelsOf, rules } from '../../approvals/rules.ts'
import { caseProcedures } from '../../matters/caseParts.ts'
import { lastHearingDay } from '../../matters/court/hearings.ts'
import { refreshSearch } from '../../matters/forms/matterForms.ts'
import { type Case, cases, clients, type Project, projects, workers } from '../../matters/matters.ts'
import { yuan } from '../../money/money.ts'
import { type Org, orgs } from '../../organisation/orgs.ts'
import { users } from '../../people/accounts.ts'
import { randomCode, saveSetting } from '../../storage/secrets.ts'
import { seedSigning } from '../matters/signing.ts'
import type { DemoFirm } from '../people.ts'
import { dayFromToday } from '../units.ts'

/** Remarks of approvers, by their decision. */
const remarks = { 2: ['同意', '材料齐全，同意', '同意，请留意付款节点'], '-1': ['请补充委托手续后重新提交'] }

/** The rule along which each kind of request is decided. */
const ruleNames: Record<number, string> = { 1: '普通立案审批', 2: '用印审批', 3: '开票审批', 4: '费用审批', 5: '费用审批' }
const ruleIdOf = (name = '程序、结案与归档审批') => rules.find({ name })!.id

/** A request as if it had been made on its day, and decided by its approvers since; one under review waits at its `level`. */
export function seedRequest(firm: Org, record: Partial<Request> & Pick<Request, 'kind' | 'title' | 'status' | 'add_uid'>): Request {
  const created_at = record.created_at ?? `${dayFromToday(-6)} 10:20:00`
  const rule_id = record.rule_id ?? ruleIdOf(ruleNames[record.kind])
  const levels = levelsOf(firm, rule_id)
  const request = requests.insert({
    code: randomCode(),
    org_id: firm.id,
    rule_id,
    levels,
    level: 0,
    linktype: 0,
    linkid: 0,
    latest: 0,
    filing_id: 0,
    is_lock: 0,
    amount: 0,
    form: {},
    updated_at: created_at,
    ...record,
    created_at,
  })
  const { id: request_id, status } = request
  if (status === 0) return request
  const reachedLevels = status === 2 ? levels : levels.slice(0, request.level + 1)
  for (const [level, { auditors }] of reachedLevels.entries())
    for (const lawyer_id of auditors) {
      const result = level < request.level ? 2 : status
      const possibleRemarks = result === 1 ? [] : remarks[result]
      const comments = possibleRemarks[request_id % possibleRemarks.length] ?? ''
      steps.insert({
        request_id,
        level,
        lawyer_id,
        result,
        comments,
        created_at,
        updated_at: result === 1 ? '' : request.updated_at,
      })
    }
  return request
}

/** The filing of a case or project, with its parties and its own number. */
export function seedFiling(
  firm: Org,
  [linktype, linkid]: [type: 1 | 2, id: number],
  status: ApprovalStatus,
  add_uid: number,
  number: number,
  is_lock: 0 | 1 = 0,
) {
  const matter = linktype === 1 ? cases.get(linkid)! : projects.get(linkid)!
  const { w_fee, created_at } = matter
  const [title, type, anyou, business] =
    'case_name' in matter
      ? [matter.case_name, String(matter.type), matter.anyou, '民商仲刑行'[(matter.type as CaseType) - 1]]
      : [matter.pr_name, matter.pr_type_text, '', '非']
  const filingDay = addDays(created_at.slice(0, 10), 3)
  const filing = seedRequest(firm, {
    kind: 1,
    title,
    status,
    add_uid,
    linktype,
    linkid,
    latest: 1,
    is_lock,
    created_at,
    wa_time: created_at,
    firm_anhao: status === 2 ? `（${filingDay.slice(0, 4)}）浙明澄律（${business}）字第（${String(number).padStart(4, '0')}）号` : '',
    la_time: status === 2 ? filingDay : '',
    form: {
      type,
      anyou: anyou ?? '',
      contract_amount: yuan(w_fee ?? 0),
      host: users.get(add_uid)!.real_name,
      ...('c_amount' in matter && matter.c_amount && { c_amount: yuan(matter.c_amount) }),
    },
  })
  copyParties(filing)
  refreshSearch(linktype, linkid)
}

/** The request to close (8) or to archive (9) a case, made the day before `decisionDay` and decided on that day. */
export function seedCaseRequest(
  kind: 8 | 9,
  cid: number,
  status: ApprovalStatus,
  decisionDay: string,
  formValues: Record<string, unknown>,
) {
  const { org_id, user_id } = cases.get(cid)!
  const { id, pid } = orgs.get(org_id)!
  const form = Object.fromEntries(Object.entries(formValues).map(([name, value]) => [name, String(value ?? '')]))
  seedRequest(orgs.get(pid || id)!, {
    kind,
    title: caseRequestTitle(kind, cid),
    status,
    add_uid: user_id,
    linktype: 1,
    linkid: cid,
    latest: 1,
    form,
    created_at: `${addDays(decisionDay, -1)} 10:20:00`,
    ...((status === 2 || status === -1) && { updated_at: `${decisionDay} 09:40:00` }),
  })
}

/** The company after which a project is called becomes its client. */
function assignClient({ id, org_id, user_id, pr_name, pr_type_text, start_time, end_time, created_at }: Project) {
  const name = `${pr_name.replace(pr_type_text, '')}有限公司`
  const client =
    clients.find({ name }) ??
    clients.insert({
      org_id,
      user_id,
      code: randomCode(),
      name,
      mark: 1,
      type: 1,
      degree: 2,
      c_start_time: start_time,
      c_end_time: end_time,
      created_at,
      updated_at: created_at,
    })
  if (!workers.find({ type: 3, matter_id: client.id })) workers.insert({ type: 3, matter_id: client.id, user_id, role_id: 10 })
  projects.update(id, { cl_id: client.id })
  refreshSearch(2, id)
  refreshSearch(3, client.id)
}

/** Projects that the firm was asked to take on, in each state; one is locked. */
function seedProjectFilings(firm: Org) {
  const states: [ApprovalStatus, is_lock?: 1][] = [[2, 1], [2], [1], [0], [-1]]
  for (const [at, project] of projects.all({ pr_status: 1 }, `ORDER BY id LIMIT ${states.length}`).entries()) {
    if (!project.cl_id) assignClient(project)
    seedFiling(firm, [2, project.id], states[at]![0], project.user_id, at + 1, states[at]![1])
  }
}

/** Second instances for which the firm was asked, one in each state. */
function seedProcedureRequests(firm: Org) {
  const states: ApprovalStatus[] = [0, 1, 2, -1]
  const filedCases = requests.all({ kind: 1, linktype: 1, status: 2 }).map(({ linkid }) => cases.get(linkid)!)
  /** Cases without a coming hearing, for which the court of Hangzhou is the next instance. */
  const canAppeal = ({ id, type, g_status, process_text, anhao }: Case) =>
    type < 3 && g_status === 1 && process_text === '一审' && anhao.includes('浙01') && !lastHearingDay(id)
  for (const [at, { id: cid, case_name, user_id }] of filedCases.filter(canAppeal).slice(0, states.length).entries()) {
    const status = states[at]!
    const request = seedRequest(firm, { kind: 7, title: `${case_name}二审`, status, add_uid: user_id, linktype: 1, linkid: cid })
    const procedureData = { unit_type: 1, unit_name: '杭州市中级人民法院', unit_area: '330000,330100', la_time: dayFromToday(-7) }
    const procedure = { process_code: 'second', process_text: '二审', from_audit: 1, status, request_id: request.id }
    caseProcedures.insert({ cid, ...procedure, data: procedureData, created_at: request.created_at })
    if (status === 2) cases.update(cid, { process_text: '二审', anhao: '' })
  }
}

export const seedInvoiceRequest = (
  firm: Org,
  payer: string,
  amount: number,
  status: ApprovalStatus,
  add_uid: number,
  otherFields: Partial<Request> = {},
) =>
  seedRequest(firm, {
    kind: 3,
    title: payer,
    status,
    add_uid,
    amount: amount * 100,
    ...otherFields,
    form: { bill_type: '2', title_type: payer.length > 4 ? '2' : '1', type: '1', electronic_type: '1', rate: '6%', content: '法律服务费' },
  })

/** Requests about seals and money, one in each state. */
export function seedRequests({ firm, people }: DemoFirm) {
  seedProjectFilings(firm)
  seedProcedureRequests(firm)
  saveSetting(`anhao_p ${firm.id}`, '浙')
  saveSetting(`anhao_f ${firm.id}`, '明澄')
  const [chen, zhou, shen, lu] = ['陈立', '周敏', '沈一帆', '陆青'].map((name) => people[name]!.id) as [number, number, number, number]
  const filing = requests.find({ kind: 1, status: 2, linktype: 1 })!
  const filingFields = { filing_id: filing.id }
  const requestSeal = (title: string, status: ApprovalStatus, add_uid: number, otherFields: Partial<Request> = {}) =>
    seedRequest(firm, { kind: 2, title, status, add_uid, form: { type: '1', num: '3' }, ...otherFields })
  const agencyRequest = requestSeal('委托代理合同用印', 1, lu)
  const reportRequest = requestSeal('年度顾问服务报告用印', 2, shen)
  requestSeal('授权委托书用印', -1, lu)
  seedSigning(firm, { draftRequest: requestSeal('律师函用印', 0, chen), waitingRequest: agencyRequest, passedRequest: reportRequest })
  const evidenceRequest = requestSeal('调查取证申请书用印', 1, shen, { ...filingFields, rule_id: ruleIdOf('重要文书用印审批'), level: 1 })
  for (const approverId of [chen, zhou]) notifyOfRequest(approverId, evidenceRequest, '沈一帆提交了盖章申请', people.沈一帆!)
  const requestPayment = (title: string, acount_name: string, amount: number, status: ApprovalStatus, add_uid: number, level = 0) =>
    seedRequest(firm, {
      kind: 5,
      title,
      status,
      add_uid,
      level,
      amount: amount * 100,
      form: {
        paydate: dayFromToday(5),
        acount_type: '3',
        acount_name,
        acount_num: `3301040160001${String(amount).padStart(6, '0')}`,
        acount_bankname: '杭州银行',
      },
    })
  requestPayment('货损鉴定费', '杭州明诚司法鉴定所', 12000, 1, lu, 1)
  requestPayment('资料装订费', '杭州青屿图文制作有限公司', 860, 2, zhou)
  requestPayment('会议场地费', '杭州松间会展服务有限公司', 3200, -1, shen)
  requestPayment('翻译费', '杭州博闻翻译有限公司', 4500, 0, lu)
  const caseFiling = requests.find({ kind: 1, title: '禾岸家居诉星澜新材料买卖合同纠纷案' })!
  seedInvoiceRequest(firm, '杭州禾岸家居有限公司', 34000, 1, chen, { filing_id: caseFiling.id })
  seedInvoiceRequest(firm, '海川服饰有限公司', 12000, 2, shen)
  seedInvoiceRequest(firm, '宁波恒昱新材料有限公司', 8600, -1, shen)
  seedInvoiceRequest(firm, '临江置业有限公司', 20000, 0, zhou)
  const requestReimbursement = (title: string, amount: number, status: ApprovalStatus, add_uid: number) =>
    seedRequest(firm, { kind: 4, title, status, add_uid, amount: amount * 100, form: { hdate: dayFromToday(-9) } })
  requestReimbursement('赴宁波开庭差旅费', 642, -1, shen)
  requestReimbursement('公证处调档费', 180, 0, lu)
}
