import { matterKinds } from '../../../src/domain/matters/matters.ts'
import { approvalSettingsOf, caseRequests } from '../../approvals/caseRequests.ts'
import { type Call, withMessage } from '../../call.ts'
import { peopleChoices, readColleagueId } from '../../organisation/colleagues.ts'
import type { Org } from '../../organisation/orgs.ts'
import { readInteger } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { matterIn, matterOf, type OpenedMatter } from '../access/door.ts'
import { matterChoicesOf } from '../access/scope.ts'
import { fullDetailsOf } from '../details.ts'
import { closingStates } from '../forms/caseKinds.ts'
import { changesOf } from '../forms/changes.ts'
import { tagsFor } from '../forms/customFields.ts'
import { touchMatter } from '../forms/matterForms.ts'
import { logMatterActivity } from '../log/log.ts'
import { type Case, cases, matterLabel } from '../matters.ts'
import { readCaseFields, withState } from './fields.ts'
import { saveCaseLinks } from './links.ts'

/** Choices for a form. The stored choice is among them even if the user does not work on it. */
function linkChoices(type: 2 | 3, call: Call, home: Org, selectedId: number | null): { id: number; name: string }[] {
  const names = matterChoicesOf(home, type, call).map(({ id, name }) => ({ id, name }))
  const label = selectedId && !names.some(({ id }) => id === selectedId) && matterLabel(type, selectedId)
  return label ? [{ id: selectedId, name: label.name }, ...names] : names
}

/** A case with everything that its forms offer. */
export function caseForm(call: Call) {
  const opened = matterOf(call, 1, call.id)
  const { matter, home } = opened
  const case_data = fullDetailsOf(opened, call)
  return {
    case_data,
    custom_fields: case_data.custom_fields,
    custom_fields_tags: tagsFor(1, home),
    custom_tag: case_data.custom_tag,
    ja_status_arr: closingStates,
    team_lawyers: peopleChoices(home, matter.g_user ? [matter.g_user] : []),
    link_clients: linkChoices(3, call, home, matter.cl_id),
    link_projects: linkChoices(2, call, home, matter.link_pr).map(({ id, name }) => ({ id, title: name })),
  }
}

interface Change {
  action: string
  fields: (keyof Case)[]
  /** One of them is enough. */
  rights: string[]
  /** The firm's setting that requires an approved request for this change. */
  approval?: { setting: string; word: string }
}
const changeByRequest = (kind: 8 | 9): Change => {
  const { word, right, setting, fields } = caseRequests[kind]
  return { action: `办理了${word}`, fields, rights: [right], approval: { setting, word } }
}
const closingChange = changeByRequest(8)
const archivingChange = changeByRequest(9)
const specialChanges: Change[] = [
  closingChange,
  archivingChange,
  { action: '修改了案件名称', fields: ['case_name'], rights: ['editCase', 'editCaseBasic'] },
  // The right to close or archive a case includes the remark, which may give the reason.
  { action: '修改了案件备注', fields: ['case_mark'], rights: ['editCaseBasic', ...closingChange.rights, ...archivingChange.rights] },
]
const baseChange: Change = { action: '修改了基础信息', fields: [], rights: ['editCaseBasic'] }

const ownerLinks = { cl_id: [3, 'setClientLinksCase'], link_pr: [2, 'setProjectLinksCase'] } as const

/**
 * Links the case to a client or project, or unlinks it. A request with this field alone comes from the page of the client or project, which
 * may not take over a linked case.
 */
function saveOwnerLink(call: Call, opened: OpenedMatter<1>, column: keyof typeof ownerLinks) {
  const previousId = opened.matter[column] || 0
  const requestedId = readInteger(call.data[column])
  if (requestedId === previousId) return
  const [type, right] = ownerLinks[column]
  if (requestedId) matterIn(opened.home, call, type, requestedId)
  if (Object.keys(call.data).length === 1 && previousId && requestedId) refuse(`该案件已关联其他${matterKinds[type].word}`)
  // A right on the client or project is not enough: anybody can create one in a personal space.
  if (!opened.rights.may('editCaseBasic')) opened.rights.need(right)
  cases.update(opened.matter.id, { [column]: requestedId || null })
  touchMatter(1, opened.matter.id)
  const { name, word } = matterLabel(type, requestedId || previousId) ?? { name: '', word: '' }
  logMatterActivity(call, opened, `${requestedId ? '关联了' : '解除了关联'}${word}`, name)
}

/** Changes the fields in the request. Fields that still have their stored value need no right. */
export function updateCase(call: Call) {
  const { data } = call
  const opened = matterOf(call, 1, call.id)
  const { matter, rights, home } = opened
  if (data.case_name !== undefined && !data.case_name.trim()) refuse('案件名称不能为空')

  const values: Partial<Case> = { ...readCaseFields(data), ...(data.case_name && { case_name: data.case_name }) }
  const changedFields = changesOf<Case>(opened, values, data.custom_fields)
  if (changedFields.g_user) readColleagueId(home, data.g_user)

  const appliedChanges = new Set(
    Object.keys(changedFields).map((name) => specialChanges.find(({ fields }) => fields.includes(name as keyof Case)) ?? baseChange),
  )
  for (const { rights: sufficientRights, approval } of appliedChanges) {
    if (!sufficientRights.some((right) => rights.may(right))) refuse('无权限操作！')
    if (approval && approvalSettingsOf(home)[approval.setting]) refuse(`${approval.word}需要先申请，请重新打开页面`)
  }
  if (appliedChanges.size) {
    cases.update(
      matter.id,
      appliedChanges.has(closingChange) || appliedChanges.has(archivingChange) ? withState(changedFields, matter) : changedFields,
    )
    touchMatter(1, matter.id)
  }
  for (const { action } of appliedChanges) logMatterActivity(call, opened, action)

  for (const column of ['cl_id', 'link_pr'] as const) if (data[column] !== undefined) saveOwnerLink(call, opened, column)
  if (data.link_cases !== undefined) saveCaseLinks(call, opened, data.link_cases)
  return withMessage('保存成功')
}
