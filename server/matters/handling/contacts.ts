import { anyOf, rows, table } from '../../db.ts'
import { type Org, users, wholeOrg } from '../../people/accounts.ts'
import { type Entry, whole } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { onMatters } from '../door.ts'

/** Somebody to talk to about a project or at a client. */
export interface Contact {
  id: number
  /** 2 a project's, 3 a client's. */
  linktype: 2 | 3
  linkid: number
  name: string
  sex: number | null
  mobile: string
  email: string
  job: string
  address: string
  remark: string
  /** The account with which the contact signs in as a client of the firm; 0 without one. */
  client_uid: number
}
export const contacts = table<Contact>(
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
export const contactOf = onMatters(contacts, 'linktype', 'linkid')

/** A contact as its pages take it: the owner's id in one field, 0 in the other. */
export const shownContact = ({ linktype, linkid, ...contact }: Contact) => ({
  ...contact,
  pr_id: linktype === 2 ? linkid : 0,
  cl_id: linktype === 3 ? linkid : 0,
  client_uid_text: users.get(contact.client_uid ?? 0)?.real_name ?? '',
})
export const contactsOf = (linktype: 2 | 3, linkid: number) => contacts.all({ linktype, linkid }).map(shownContact)

/** The accounts with which clients sign in to an organisation. */
export const clientAccounts = (org: Org) =>
  rows<Record<string, unknown>>(
    `SELECT * FROM users WHERE id IN (SELECT user_id FROM members WHERE role = 'client' AND org_id ${anyOf}) ORDER BY id`,
    [JSON.stringify(wholeOrg(org))],
  ).map(users.read)

const texts = ['mobile', 'email', 'job', 'address', 'remark'] as const
/** What a form tells of a contact; what it does not name is left out. An account opens the matter to its client, so it must be one of the organisation that keeps it. */
export function contactFields(data: Entry, org: Org, former?: Contact): Partial<Contact> {
  const fields: Partial<Contact> = {}
  for (const name of texts) if (data[name] !== undefined) fields[name] = data[name]
  if (data.name !== undefined || !former) fields.name = data.name?.trim() || refuse('姓名不能为空')
  if (data.sex !== undefined) fields.sex = data.sex === '' ? null : whole(data.sex, { to: 1 })
  if (data.client_uid !== undefined) {
    const account = whole(data.client_uid)
    if (account && account !== former?.client_uid && !clientAccounts(org).some(({ id }) => id === account)) refuse('联系人账号有误')
    fields.client_uid = account
  }
  return fields
}
