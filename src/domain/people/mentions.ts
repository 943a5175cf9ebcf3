export interface Member {
  uid: number
  real_name: string
}

/** `people`, then those of `addedPeople` who are not in it yet. No `uid` is added twice. */
export const withPeople = <P extends Member>(people: P[], addedPeople: P[]): P[] => [
  ...people,
  ...addedPeople.filter(({ uid }, at) => ![...people, ...addedPeople.slice(0, at)].some((person) => person.uid === uid)),
]

/** A comment with its mentions: the names follow the text, the ids go into `atuids`. */
export const withMentions = (text: string, members: Member[]) => ({
  content: text + members.map(({ real_name }) => ` @${real_name}`.replaceAll(',', ' ')).join(' '),
  atuids: members.map(({ uid }) => uid).join(),
})
