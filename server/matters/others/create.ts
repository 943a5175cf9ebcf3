import { isContactFilled } from '../../../src/domain/matters/contacts.ts'
import { type Call, withMessage } from '../../call.ts'
import { saveCharges } from '../../money/charges.ts'
import { addFirstReceivables } from '../../money/receivables.ts'
import { peopleChoices } from '../../organisation/colleagues.ts'
import { type Org, wholeOrgIds } from '../../organisation/orgs.ts'
import { readRecords } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { allOf, inOrgs, queryRow } from '../../storage/db.ts'
import { randomCode } from '../../storage/secrets.ts'
import { now } from '../../time.ts'
import { matterIn } from '../access/door.ts'
import { ownMatterChoices } from '../access/scope.ts'
import { refreshSearch, saveStaff } from '../forms/matterForms.ts'
import { contacts, readContactFields } from '../handling/contacts.ts'
import { logMatterActivity } from '../log/log.ts'
import { clients, projects } from '../matters.ts'
import { readClientFields, readProjectFields } from './fields.ts'
import { industries, projectTypes } from './trees.ts'

export const clientSources = ['老客户介绍', '朋友推荐', '网络咨询', '讲座活动', '律所分配'].map((title, at) => ({ id: at + 1, title }))

export const projectForm = (call: Call) => ({
  pr_type: projectTypes,
  client_arr: ownMatterChoices(3, call),
  team_lawyers: peopleChoices(call.org),
})

export const industryChoices = industries.map(({ id, title, children }) => ({
  label: title,
  value: id,
  ...(children && { children: children.map((it) => ({ label: it.title, value: it.id })) }),
}))
/** The number after the latest one that the organisation has given a client this year. */
function nextClientNumber(org: Org) {
  const year = `KH-${now().slice(0, 4)}-`
  const { text, values } = allOf(inOrgs(wholeOrgIds(org)), { text: 'c_num LIKE ?', values: [`${year}%`] })
  const { latest } = queryRow<{ latest: number | null }>(
    `SELECT max(CAST(substr(c_num, ${year.length + 1}) AS INTEGER)) AS latest FROM clients WHERE ${text}`,
    values,
  )!
  return year + String((latest ?? 0) + 1).padStart(4, '0')
}
export const clientForm = (call: Call) => ({
  c_from: clientSources,
  c_industry: industryChoices,
  num: nextClientNumber(call.org),
  team_lawyers: peopleChoices(call.org),
})

function addContacts(linktype: 2 | 3, linkid: number, org: Org, text: string | undefined) {
  for (const contact of readRecords(text).filter(isContactFilled))
    contacts.insert({ client_uid: 0, ...readContactFields(contact, { home: org }), linktype, linkid })
}

/** The staff of a new matter. Programs name none: then the user leads it, as the app's forms suggest. */
const readStaff = ({ data, user }: Call, leadingRole: number) =>
  data.work_info ?? JSON.stringify([{ role_id: leadingRole, uid: [user.id] }])

const creationFields = ({ org, user }: Call) => ({ org_id: org.id, user_id: user.id, created_at: now(), updated_at: now() })

/** Stores a new project with its staff, fees, contacts and first receivables. */
export function createProject(call: Call) {
  const { data, org } = call
  call.rights.need('addProject')
  if (!data.pr_type) refuse('项目类型必填')
  const fields = readProjectFields(data)
  const cl_id = data.cl_id ? matterIn(org, call, 3, data.cl_id).matter.id : null
  const pr_code = randomCode()
  const matter = projects.insert({
    pr_status: 1,
    degree: 1,
    funding: 0,
    custom: {},
    ...creationFields(call),
    ...fields,
    pr_code,
    cl_id,
    pr_name: fields.pr_name || fields.pr_type_text,
  })
  saveCharges(2, matter.id, data.charge_data)
  saveStaff(2, matter.id, org, readStaff(call, 8))
  addContacts(2, matter.id, org, data.clcontact_data)
  addFirstReceivables(2, matter.id, data.receive_data, call.user.id)
  refreshSearch(2, matter.id)
  logMatterActivity(call, { type: 2, matter }, '新建了项目', matter.pr_name)
  return withMessage('新建成功', { id: matter.id, pr_code })
}

/** Stores a new client with its contacts and staff. */
export function createClient(call: Call) {
  const { data, org } = call
  call.rights.need('addClient')
  const fields = readClientFields({ name: '', ...data })
  const code = randomCode()
  const matter = clients.insert({ mark: 1, type: 2, degree: 2, custom: {}, ...creationFields(call), ...fields, code })
  saveStaff(3, matter.id, org, readStaff(call, 10))
  addContacts(3, matter.id, org, data.clcontact_data)
  refreshSearch(3, matter.id)
  logMatterActivity(call, { type: 3, matter }, '新建了客户', matter.name)
  return withMessage('新建成功', { id: matter.id, code })
}
