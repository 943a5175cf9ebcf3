import { type Call, refuse } from '../call.ts'
import { anyOf, row, rows, run, table } from '../db.ts'
import { filesHangOn } from '../files/access.ts'
import { parties } from '../matters/caseParts.ts'
import { beforeRemoval, type Opened, onMatters } from '../matters/door.ts'
import type { MatterType } from '../matters/matters.ts'
import { now, type Org, orgs, rightsIn, type User, users, wholeOrg } from '../people/accounts.ts'
import { notify } from '../people/notices.ts'
import { randomName } from '../secrets.ts'

/** How the firm decides: each level has approvers, so many of whom must agree. */
interface Rule {
  id: number
  org_id: number
  name: string
  remark: string
  process: { auditor: string; passLimit: number }[]
}
export const rules = table<Rule>('rules', { org_id: 'integer', name: 'text', remark: 'text', process: 'json' }, ['org_id'])
export const rulesOf = (org: Org) => rules.all({ org_id: wholeOrg(org)[0] })
/** The rule that a request has chosen among those of the organisation. */
export function ruleOf(org: Org, id: string | undefined): Rule {
  const rule = rules.get(id ?? '')
  return rule?.org_id === wholeOrg(org)[0] ? rule! : refuse('审批流程不能为空')
}

/** The request to have a case or project accepted by the firm. */
export interface Filing {
  id: number
  code: string
  org_id: number
  linktype: MatterType
  linkid: number
  /** 1: the matter's last one, by which it counts as filed or not. */
  latest: number
  /** 0 draft, 1 under review, 2 passed, -1 refused. */
  status: number
  rule_id: number
  /** The level that decides now. */
  level: number
  add_uid: number
  firm_anhao: string
  la_time: string
  wa_time: string
  /** What the applicant sent. */
  form: Record<string, string>
  created_at: string
  updated_at: string
}
export const filings = table<Filing>(
  'filings',
  {
    code: 'text',
    org_id: 'integer',
    linktype: 'integer',
    linkid: 'integer',
    latest: 'integer',
    status: 'integer',
    rule_id: 'integer',
    level: 'integer',
    add_uid: 'integer',
    firm_anhao: 'text',
    la_time: 'text',
    wa_time: 'text',
    form: 'json',
    created_at: 'text',
    updated_at: 'text',
  },
  ['unique code', 'linktype, linkid, latest', 'org_id', 'org_id, add_uid, status', 'linktype, status, latest'],
)
onMatters(filings, 'linktype', 'linkid', ['firmfile', 1])

interface Approval {
  id: number
  filing_id: number
  level: number
  lawyer_id: number
  /** 0 open, 2 passed, -1 refused. */
  result: number
  comments: string
  updated_at: string
}
export const approvals = table<Approval>(
  'approvals',
  { filing_id: 'integer', level: 'integer', lawyer_id: 'integer', result: 'integer', comments: 'text', updated_at: 'text' },
  ['filing_id, level', 'lawyer_id, result'],
)

beforeRemoval(({ type, matter: { id } }) => {
  run(`DELETE FROM ${approvals.name} WHERE filing_id IN (SELECT id FROM ${filings.name} WHERE linktype = ? AND linkid = ?)`, [type, id])
})

export const statusTexts: Record<string, string> = { 0: '待提交', 1: '审核中', 2: '已通过', '-1': '不通过' }
export const kindWords: Record<number, string> = { 1: '立案', 2: '立项' }

/** The matter's filing as cards and details show it; nothing when there is none. */
export function filingOf(linktype: MatterType, linkid: number) {
  const filing = filings.find({ linktype, linkid, latest: 1 })
  const clients = linktype === 1 ? parties.all({ cid: linkid, type: 1 }) : []
  return filing && { ...shown(filing), c_name: clients.map(({ name }) => name).join() }
}
export const shown = ({ form, ...filing }: Filing) => ({
  ...form,
  ...filing,
  status_text: statusTexts[filing.status]!,
  is_lock: 0,
  add_uid_text: users.get(filing.add_uid)?.real_name ?? '',
})

/** Opens a level: its approvers are asked. */
function askLevel(filing: Filing, level: number, applicant: User) {
  const { process } = rules.get(filing.rule_id) ?? refuse('审批流程不存在')
  filings.update(filing.id, { level })
  for (const lawyer_id of process[level]!.auditor.split(',').map(Number)) {
    approvals.insert({ filing_id: filing.id, level, lawyer_id, result: 0, comments: '', updated_at: now() })
    notify(lawyer_id, {
      category: 3,
      type: 11,
      typet_text: `${kindWords[filing.linktype]}申请`,
      action: `${applicant.real_name}提交了${kindWords[filing.linktype]}申请：${filing.form.case_name}`,
      data: { code: filing.code, linktype: 1 },
      user_avatar: applicant.img_path,
    })
  }
}

/** A filing is seen by its applicant, its approvers and those who see the whole firm. */
export function mayReadFiling({ id, add_uid, org_id }: Filing, user: User): boolean {
  if (add_uid === user.id || approvals.find({ filing_id: id, lawyer_id: user.id })) return true
  return rightsIn(user, orgs.get(org_id)!).may('viewOrgData')
}
export const FILED_FILES = 1
filesHangOn('firmfile', FILED_FILES, (id, user) => {
  const filing = filings.get(id)
  if (!filing || !mayReadFiling(filing, user)) return undefined
  // What has been handed in is as it was handed in.
  const open = filing.add_uid === user.id && filing.status === 0
  return { add: open, edit: open, del: open }
})

const OPEN = [0, 1, 2]

/** Stores a request for a matter that has none, or only a refused one. */
export function file({ data, user }: Call, { type: linktype, matter: { id: linkid }, home }: Opened<1 | 2>): Filing {
  const former = filings.find({ linktype, linkid, latest: 1 })
  if (former && OPEN.includes(former.status))
    refuse(`该${linktype === 1 ? '案件' : '项目'}已有${kindWords[linktype]}申请，当前状态：${statusTexts[former.status]}`)
  const rule = ruleOf(home, data.rule_id)
  run('UPDATE filings SET latest = 0 WHERE linktype = ? AND linkid = ?', [linktype, linkid])
  const { status, ...form } = data
  const filing = filings.insert({
    code: randomName().slice(0, 12),
    org_id: rule.org_id,
    linktype,
    linkid,
    latest: 1,
    status: 0,
    rule_id: rule.id,
    level: 0,
    add_uid: user.id,
    form,
    wa_time: now(),
    created_at: now(),
    updated_at: now(),
  })
  if (status === '1') submit(filing, user)
  return filings.get(filing.id)!
}

export function submit(filing: Filing, user: User) {
  // Taken back and sent again, it is decided anew.
  approvals.remove({ filing_id: filing.id })
  filings.update(filing.id, { status: 1, updated_at: now() })
  askLevel(filing, 0, user)
}

/** One approver's decision; a level that is through opens the next, the last one files the matter. */
export function decide({ id, data, user }: Call) {
  const step = approvals.get(id)
  const filing = step && filings.get(step.filing_id)
  if (!step || !filing || step.lawyer_id !== user.id || step.result || filing.status !== 1 || step.level !== filing.level)
    refuse('该申请已处理或无权限操作')
  const result = Number(data.result) === 2 ? 2 : -1
  approvals.update(step.id, { result, comments: data.comments ?? '', updated_at: now() })
  const applicant = users.get(filing.add_uid)!
  const { process } = rules.get(filing.rule_id)!
  const passed = approvals.all({ filing_id: filing.id, level: filing.level, result: 2 }).length
  if (result === 2 && passed < process[filing.level]!.passLimit) return
  if (result === 2 && filing.level + 1 < process.length) return askLevel(filing, filing.level + 1, applicant)
  if (result === 2) {
    const year = now().slice(0, 4)
    // The highest, not the count: a deleted matter takes its number along.
    const { last } = row<{ last: number | null }>(
      "SELECT max(CAST(substr(firm_anhao, instr(firm_anhao, '第') + 1) AS INTEGER)) AS last FROM filings WHERE org_id = ? AND firm_anhao LIKE ?",
      [filing.org_id, `(${year})%`],
    )!
    const firm_anhao = `(${year})明澄${filing.linktype === 1 ? '诉' : '非'}字第${String((last ?? 0) + 1).padStart(4, '0')}号`
    filings.update(filing.id, { status: 2, firm_anhao, la_time: now().slice(0, 10), updated_at: now() })
  } else filings.update(filing.id, { status: -1, updated_at: now() })
  notify(applicant.id, {
    category: 3,
    type: 11,
    typet_text: `${kindWords[filing.linktype]}申请`,
    action: `您的${kindWords[filing.linktype]}申请${result === 2 ? '已通过' : '未通过'}：${filing.form.case_name}`,
    data: { code: filing.code, linktype: 1 },
    user_avatar: user.img_path,
  })
}

/** Cases of the organisation in which one of these names is a party. */
export function conflicts(names: string[], org: Org, except?: number) {
  const wanted = names.map((name) => name.trim()).filter(Boolean)
  if (!wanted.length) return []
  return rows<{ id: number; case_name: string; case_code: string; name: string; type: number; created_at: string }>(
    `SELECT c.id, c.case_name, c.case_code, c.created_at, p.name, p.type FROM parties p JOIN cases c ON c.id = p.cid
     WHERE p.name ${anyOf} AND c.org_id ${anyOf} AND c.id IS NOT ? ORDER BY c.id DESC LIMIT 100`,
    [JSON.stringify(wanted), JSON.stringify(wholeOrg(org)), except],
  )
}
