/** An empty contact for the forms. */
export const newContact = () => ({ name: '', sex: '', mobile: '', email: '', job: '', address: '', remark: '' })
export type NewContact = ReturnType<typeof newContact>

/** A block without texts is no contact, even if `sex` is set. */
export const isContactFilled = ({ sex: _sex, ...texts }: Partial<NewContact>) => Object.values(texts).some(Boolean)
/** Drops empty blocks, but keeps one for the user to fill in. */
export function withoutEmptyContacts(contacts: NewContact[]): NewContact[] {
  const filled = contacts.filter(isContactFilled)
  return filled.length ? filled : [newContact()]
}

/** A contact of a project or a client, as its own pages take it. */
export interface ContactInfo {
  id: number
  /** The ids of its project and its client; one of them is 0. */
  pr_id: number
  cl_id: number
  name: string
  /** 0 male, 1 female, null unknown. */
  sex: 0 | 1 | null
  mobile: string
  email: string
  job: string
  address: string
  remark: string
  /** The account with which the contact signs in as a client; 0 for none. */
  client_uid: number
  client_uid_text: string
}
