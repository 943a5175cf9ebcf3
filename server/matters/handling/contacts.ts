import { table } from '../../db.ts'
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
onMatters(contacts, 'linktype', 'linkid')

export const contactsOf = (linktype: 2 | 3, linkid: number) =>
  contacts.all({ linktype, linkid }).map(({ linktype: _type, linkid: _id, ...contact }) => ({
    ...contact,
    pr_id: linktype === 2 ? linkid : 0,
    cl_id: linktype === 3 ? linkid : 0,
  }))
