import { refuse } from '../refusal.ts'

/** Helpers are no members: they were invited from outside to a single matter. */
export type Role = 'owner' | 'partner' | 'lawyer' | 'assistant' | 'finance' | 'helper' | 'client'

export const roleNames: Record<Role, string> = {
  owner: '主任',
  partner: '合伙人',
  lawyer: '律师',
  assistant: '助理',
  finance: '行政财务',
  helper: '协作人',
  client: '客户',
}

const words = (text: string) => text.trim().split(/\s+/)

/** Names of screens, tabs and menu entries. `CLIENT` is missing: only clients have it. */
const pages = words(`
  allApply allFirmexpense allFirmpayment approvalSetting calendarMyMonth calendarTeamDay calendarTeamWeek caseList caseRecord
  clientRecord contractCaseAll contractCaseMy contractClientAll contractClientMy contractProjectAll contractProjectMy distributionAll
  distributionMy expense expenseMy firmbillAll firmbillAllapply firmbillApply knowledge myFirmexpense myFirmpayment orgActivities
  orgMember orgNotice process projectRecord receiptsAllapply receiptsClaimed receiptsFirm receiptsMy receiptsMyapply receiptsUnclaimed
  receivables receivablesRecord reportMyfundflow myApply myApproval fundflow receivablesPlan distributionList
`)
const actions = words(`
  ProjectApply addCalendarProcess addCase addCaseDistribution addCaseExpense addCaseJudge addCaseProcess addCaseProperty addCaseReceive
  addCaseStage addCaseTrial addClient addClientContactor addClientDistribution addClientExpense addClientInvioce addClientReceive
  addDistribution delDistribution editDistribution addExecution addMobileSysCalendar addPrivyc addProject addProjectContactor addProjectDistribution addProjectExpense
  addProjectInvioce addProjectReceive addProjectStage addReceivables addReviewrule addStrategy caseApply closeCase confirmFirmreciept
  delCase delCaseJudge delCaseProperty delClient delClientContactor delClientExpense delContract delDocument delExecution delFirmbill
  delFirmreciept delFolder delPrivyc delProject delProjectContactor delProjectExpense delStrategy editCase editCaseBasic editCaseJudge
  editCaseProcess editCaseProperty editCaseTrial editClient editClientContactor editContract editExecution editMemberRole editPrivyc
  editProject editProjectBasic editProjectContactor editProjectExpense editReviewrule editTeamCalendar fileCase inviteMember
  manageProcess setCaseWorker setClientLinksCase setClientLinksProject setClientWorker setLinkCase setProjectLinksCase setProjectWorker
  shareCase subCanlendar viewAllDistribution viewAllFundflow viewCaseDistribution viewCaseExpense viewCaseReceive viewOrgData
  addCliamed cancelClaimed delClaimed editClaimed editClientBasic
`)

// Names that exist for every kind of matter: a verb, the kind and the thing.
const kinds = ['Case', 'Project', 'Client']
const things = words(
  'Record Comment File Folder Contract Receive Expense Invioce Distribution Dynamic Document Finance Relevancy Stage Contactor Worker',
)
const ofMatters = kinds.flatMap((kind) => things.map((thing) => kind + thing))
const onMatters = ['add', 'edit', 'del', 'view', 'set'].flatMap((verb) => ofMatters.map((name) => verb + name))
const tabs = ofMatters.map((name) => name[0]!.toLowerCase() + name.slice(1))

/** Tabs of a matter that are called by other names. */
const matterPages = ['caseUnit']
/** Of the space, it opens the client portal; of a matter, it hides what is the firm's own. */
const CLIENT = 'clientCase'

const everyPage = [...new Set([...pages, ...tabs, ...matterPages])]
const everyAction = [...new Set([...actions, ...onMatters, ...tabs])]

const without = (names: string[], pattern: RegExp) => names.filter((name) => !pattern.test(name))

const administration =
  /^(approvalSetting|process|editMemberRole|editReviewrule|addReviewrule|manageProcess|viewOrgData|viewAll|confirmFirm|(add|edit|del)Cl(ia|ai)med)/
const wholeFirm = /^(all|firmbillAll|receiptsAllapply|receiptsFirm|distributionAll|contract\w+All)/
const money = /(expense|receiv|receipt|reciept|distribution|invioce|firmbill|finance|fundflow|payment|claimed|cliamed)/i

const assistant = {
  page: without(without(everyPage, new RegExp(`${administration.source}|${wholeFirm.source}`)), money),
  action: without(
    without(everyAction, new RegExp(`${administration.source}|^(del|inviteMember|shareCase|closeCase|fileCase|editContract)`)),
    money,
  ),
}

const lists: Record<Role, Record<'page' | 'action', string[]>> = {
  owner: { page: everyPage, action: everyAction },
  partner: { page: everyPage, action: everyAction },
  lawyer: {
    page: without(everyPage, new RegExp(`${administration.source}|${wholeFirm.source}`)),
    action: without(
      everyAction,
      new RegExp(`${administration.source}|^(delCase|delProject|delClient|editContract|delContract|delFirmbill)$`),
    ),
  },
  assistant,
  finance: { page: everyPage, action: everyAction.filter((name) => money.test(name) || /^(view|addCalendar|edit\w+Folder)/.test(name)) },
  // Helpers read the same as assistants, and may add records, comments and files.
  helper: {
    page: assistant.page,
    action: [
      ...assistant.action.filter((name) => name.startsWith('view') || tabs.includes(name)),
      ...words('addCaseProcess addCaseTrial'),
      ...kinds.flatMap((kind) => ['Record', 'Comment', 'File'].map((thing) => `add${kind}${thing}`)),
    ],
  },
  // All but `CLIENT` hold for the client's own matters alone.
  client: { page: [CLIENT, ...words('caseRecord caseDocument projectRecord projectDocument')], action: [] },
}

// Actions that are not about one existing matter: creating a matter, the firm's own money, its library.
const actionsWithoutMatter = new Set(
  words(`
  addCalendarProcess addCase addClient addProject addDistribution editDistribution delDistribution editContract delContract addMobileSysCalendar addReviewrule confirmFirmreciept delDocument
  delFirmbill delFirmreciept delFolder editMemberRole editReviewrule editTeamCalendar inviteMember manageProcess subCanlendar
  viewAllDistribution viewAllFundflow viewOrgData addCliamed cancelClaimed delClaimed editClaimed
`),
)
const isAboutMatter = {
  page: (name: string) => tabs.includes(name) || matterPages.includes(name) || name === CLIENT,
  action: (name: string) => !actionsWithoutMatter.has(name),
}

export const rolesIn = (role: string) => role.split(',') as Role[]

/** The rights of a user in one space: those of all their roles together. Capitals make no difference, as in the app. */
export class Rights {
  private readonly ownLists: Record<'page' | 'action', string[]>
  private readonly lowerCaseNames: Record<'page' | 'action', Set<string>>
  constructor(readonly role: string) {
    const namesOfRoles = (kind: 'page' | 'action') => [...new Set(rolesIn(role).flatMap((it) => lists[it][kind]))]
    this.ownLists = { page: namesOfRoles('page'), action: namesOfRoles('action') }
    const lower = (names: string[]) => new Set(names.map((name) => name.toLowerCase()))
    this.lowerCaseNames = { page: lower(this.ownLists.page), action: lower(this.ownLists.action) }
  }
  /** Runs the organisation: members, announcements, approvals. */
  get manages() {
    return rolesIn(this.role).some((role) => role === 'owner' || role === 'partner')
  }
  may(action: string) {
    return this.lowerCaseNames.action.has(action.toLowerCase())
  }
  sees(page: string) {
    return this.lowerCaseNames.page.has(page.toLowerCase())
  }
  need(action: string) {
    if (!this.may(action)) refuse('无权限操作！')
  }
  /** For actions that have no right of their own: colleagues may do them, helpers may not. */
  needColleague() {
    if (this.role === 'helper') refuse('无权限操作！')
  }
  /** Helpers change and delete what they have written themselves, and nothing else. */
  mayAsAuthor(record: { user_id?: number | null }, { id }: { id: number }) {
    return this.role === 'helper' && record.user_id === id
  }
  /** The lists as the app keeps them. With a matter, names about matters come from the rights there; `entrance` opens its page. */
  lists(matter?: { rights: Rights; entrance: string }) {
    const entries = (names: string[]) => names.map((front_name) => ({ front_name }))
    const namesOf = (kind: 'page' | 'action') => {
      const ownNames = this.ownLists[kind]
      const isMatterName = isAboutMatter[kind]
      if (!matter) return this.role === 'client' ? ownNames.filter((name) => name === CLIENT) : ownNames
      return [...ownNames.filter((name) => !isMatterName(name)), ...matter.rights.ownLists[kind].filter(isMatterName)]
    }
    return { page: entries([...namesOf('page'), ...(matter ? [matter.entrance] : [])]), action: entries(namesOf('action')) }
  }
}

const rightsByRole = new Map<string, Rights>()
/** The rights of one or several roles; without a role they are a client's. */
export function rightsOf(role = 'client'): Rights {
  const rights = rightsByRole.get(role) ?? new Rights(role)
  rightsByRole.set(role, rights)
  return rights
}
