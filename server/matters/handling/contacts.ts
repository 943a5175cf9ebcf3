import type { ContactInfo } from '../../../src/domain/matters/contacts.ts'
import { type Org, wholeOrgIds } from '../../organisation/orgs.ts'
import { users } from '../../people/accounts.ts'
import { type FieldReaders, type FormFields, readFields, readInteger, readSex, readText } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import { defineTable, IN_LIST } from '../../storage/db.ts'
import { registerMatterRecords } from '../access/door.ts'

/** A contact person of a project or a client. */
export interface Contact {
  id: number
  /** 2 a project's, 3 a client's. */
  linktype: 2 | 3
  linkid: number
  name: string
  sex: 0 | 1 | null
  mobile: string
  email: string
  job: string
  address: string
  remark: string
  /** The account with which the contact signs in as a client of the firm; 0 without one. */
  client_uid: number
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

/** The accounts with which clients sign in to an organisation. */
export const clientAccounts = (org: Org) =>
  users.where(`id IN (SELECT user_id FROM members WHERE role = 'client' AND org_id ${IN_LIST}) ORDER BY id`, [
    JSON.stringify(wholeOrgIds(org)),
  ])

const readers: FieldReaders<Omit<Contact, 'id' | 'linktype' | 'linkid'>, [Org, Contact | undefined]> = {
  name: (text) => text.trim() || refuse('姓名不能为空'),
  sex: readSex,
  mobile: readText,
  email: readText,
  job: readText,
  address: readText,
  remark: readText,
  /** An account opens the matter to its client, so it must be one of the organisation that keeps it. */
  client_uid(text, org, previousContact) {
    const accountId = readInteger(text)
    const isKnown = !accountId || accountId === previousContact?.client_uid || clientAccounts(org).some(({ id }) => id === accountId)
    return isKnown ? accountId : refuse('联系人账号有误')
  },
}
/** Reads the contact's fields in a request; others are left out. A new contact needs a name. */
export const readContactFields = (data: FormFields, org: Org, previousContact?: Contact) =>
  readFields(readers, previousContact ? data : { name: '', ...data }, org, previousContact)
