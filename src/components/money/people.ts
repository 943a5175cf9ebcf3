/** Who can collect or spend money, as the forms of the money are told. */
export interface Colleague {
  uid: number
  real_name: string
}
export const optionsOfPeople = (people: Colleague[]) => people.map(({ uid, real_name }) => ({ value: uid, label: real_name }))
