import type { ContactInfo } from '../../../src/domain/matters/contacts.ts'
import { mainOrgOf, members, type Org, wholeOrgIds } from '../../organisation/orgs.ts'
import { endMembership, hasLeft, roleIn } from '../../organisation/spaces.ts'
import { type User, users } from '../../people/accounts.ts'
import { notify } from '../../people/notices.ts'
import { type FieldReaders, type FormFields, readFields, readInteger, readSex, readText } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { defineTable, IN_LIST } from '../../storage/db.ts'
import { now } from '../../time.ts'
import { type OpenedMatter, onMatterRemoval, registerMatterRecords } from '../access/door.ts'
import { matterTables, workers } from '../matters.ts'

/** A contact person of a project or a client. */
export interface Contact extends Omit<ContactInfo, 'pr_id' | 'cl_id' | 'client_uid_text'> {
  /** 2 a project's, 3 a client's. */
  linktype: 2 | 3
  linkid: number
}
export const contacts = defineTable<Contact>(
  'contacts',
  {
    linktype: 'integer',
    linkid: 'integer',
    name: 'text',
    sex: 'integer',
    mobile: 'text',
    email: 'text',
    job: 'text',
    address: 'text',
    remark: 'text',
    client_uid: 'integer',
  },
  ['linkid, linktype', 'client_uid'],
)
export const contactOf = registerMatterRecords(contacts, 'linktype', 'linkid')

/** A contact as its pages take it: the owner's id is in `pr_id` or `cl_id`, the other is 0. */
export const toContactInfo = ({ linktype, linkid, ...contact }: Contact): ContactInfo => ({
  ...contact,
  pr_id: linktype === 2 ? linkid : 0,
  cl_id: linktype === 3 ? linkid : 0,
  client_uid_text: users.get(contact.client_uid ?? 0)?.real_name ?? '',
})
export const contactsOf = (linktype: 2 | 3, linkid: number) => contacts.all({ linktype, linkid }).map(toContactInfo)

/** Staff, former staff and helpers from outside do not become clients: their own rights would end, or they would come back unasked. */
const isOrWasInvolved = (user: User, home: Org) =>
  Boolean(roleIn(user, home)) ||
  hasLeft(user, home) ||
  workers.all({ user_id: user.id }).some(({ type, matter_id }) => wholeOrgIds(home).includes(matterTables[type].get(matter_id)!.org_id))

/** The project or client to which a contact belongs. While it is created, only the organisation is known. */
type ContactOwner = Pick<OpenedMatter, 'home'> & Partial<OpenedMatter>

/**
 * Accounts with the mobile number of one of the contacts, for users who may let others into a matter. They go by the contact's name: a
 * number does not tell its owner's.
 */
function accountsOfContacts({ home, type, matter, rights }: ContactOwner) {
  if (!matter || !rights?.may('shareCase') || home.type === 1) return []
  const accounts = new Map<number, { uid: number; real_name: string }>()
  for (const { name, mobile } of contacts.all({ linktype: type as 2 | 3, linkid: matter.id })) {
    const user = users.find({ mobile: (mobile ?? '').replace(/\D/g, '').slice(-11), bind_mobile: 1 })
    // Several contacts can share a number.
    if (user && !accounts.has(user.id) && !isOrWasInvolved(user, home)) accounts.set(user.id, { uid: user.id, real_name: name })
  }
  return [...accounts.values()]
}

/** The accounts that a contact can have, those of present clients last. */
export function accountChoices(owner: ContactOwner): { uid: number; real_name: string }[] {
  const clients = users.where(`id IN (SELECT user_id FROM members WHERE role = 'client' AND org_id ${IN_LIST}) ORDER BY id`, [
    JSON.stringify(wholeOrgIds(owner.home)),
  ])
  return [...accountsOfContacts(owner), ...clients.map(({ id, real_name }) => ({ uid: id, real_name }))]
}

function admitClient({ id: org_id, name }: Org, user_id: number) {
  members.insert({ org_id, user_id, role: 'client', created_at: now() })
  notify(user_id, {
    category: 1,
    // Opens no page: the client's matters are in another space.
    type: 0,
    typet_text: '客户',
    action: `${name}已将您设为客户，请在“我”的“切换空间”中选择该组织，查看您的案件和项目`,
    data: { org_id },
  })
}

/** Accounts are clients of the organisation as long as one of its contacts has them. */
export function updateClients(home: Org, accountIds: number[]) {
  const org = mainOrgOf(home)
  const orgIds = wholeOrgIds(org)
  for (const id of new Set(accountIds)) {
    const user = users.get(id)
    if (!user) continue
    const role = roleIn(user, org)
    const hasContact = contacts
      .all({ client_uid: id })
      .some(({ linktype, linkid }) => orgIds.includes(matterTables[linktype].get(linkid)!.org_id))
    if (hasContact && !role) admitClient(org, id)
    else if (!hasContact && role === 'client') endMembership(user, org)
  }
}
onMatterRemoval(({ type, matter, home }) => {
  const owner = { linktype: type as 2 | 3, linkid: matter.id }
  const accountIds = contacts.all(owner).map(({ client_uid }) => client_uid)
  contacts.remove(owner)
  updateClients(home, accountIds)
})

const readers: FieldReaders<Omit<Contact, 'id' | 'linktype' | 'linkid'>, [ContactOwner & { record?: Contact }]> = {
  name: (text) => text.trim() || refuse('姓名不能为空'),
  sex: readSex,
  mobile: readText,
  email: readText,
  job: readText,
  address: readText,
  remark: readText,
  /** An account opens the matter to its owner, so it must be one that the form offers. */
  client_uid(text, opened) {
    const accountId = readInteger(text)
    const isKnown = !accountId || accountId === opened.record?.client_uid || accountChoices(opened).some(({ uid }) => uid === accountId)
    return isKnown ? accountId : refuse('联系人账号有误')
  },
}
/** Reads the contact's fields in a request; others are left out. `record` is the stored contact; a new one needs a name. */
export const readContactFields = (data: FormFields, opened: ContactOwner & { record?: Contact }) =>
  readFields(readers, opened.record ? data : { name: '', ...data }, opened)
