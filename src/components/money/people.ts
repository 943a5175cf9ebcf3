/** A person who can collect or spend money, as the server lists them for the money forms. */
export interface Colleague {
  uid: number
  real_name: string
}
export const optionsOfPeople = (people: Colleague[]) => people.map(({ uid, real_name }) => ({ value: uid, label: real_name }))
