/** Somebody to talk to, as the forms of new projects and clients take them. */
export const newContact = () => ({ name: '', sex: '', mobile: '', email: '', job: '', address: '', remark: '' })
export type NewContact = ReturnType<typeof newContact>

/** A block in which nothing stands is no contact; one block always stays to be filled in. */
export function withoutEmpty(contacts: NewContact[]): NewContact[] {
  const filled = contacts.filter(({ sex: _sex, ...texts }) => Object.values(texts).some(Boolean))
  return filled.length ? filled : [newContact()]
}
