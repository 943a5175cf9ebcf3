interface Person {
  uid: number
  real_name: string
}

/** The people who can handle a matter: the colleagues, and always the user. */
export function staffOptions(colleagues: Person[], user: { id: number; real_name: string }) {
  const people = colleagues.some(({ uid }) => uid === user.id) ? colleagues : [...colleagues, { uid: user.id, real_name: user.real_name }]
  return people.map(({ uid, real_name }) => ({ value: uid, label: real_name }))
}
