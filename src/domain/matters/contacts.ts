/** Somebody to talk to, as the forms of new projects and clients take them. */
export const newContact = () => ({ name: '', sex: '', mobile: '', email: '', job: '', address: '', remark: '' })
export type NewContact = ReturnType<typeof newContact>

/** A block in which nothing stands is no contact. */
export const isFilled = ({ sex: _sex, ...texts }: Partial<NewContact>) => Object.values(texts).some(Boolean)
/** One block always stays to be filled in. */
export function withoutEmpty(contacts: NewContact[]): NewContact[] {
  const filled = contacts.filter(isFilled)
  return filled.length ? filled : [newContact()]
}

/** A contact of a project or a client, as its own pages take it. */
export interface ContactInfo {
  id: number
  /** Whose it is: one of them is 0. */
  pr_id: number
  cl_id: number
  name: string
  /** 0 male, 1 female; nothing while unknown. */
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
