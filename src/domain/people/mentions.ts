export interface Member {
  uid: number
  real_name: string
}

/** A list of people, and those of another one who are not on it yet. */
export const withPeople = <P extends Member>(people: P[], others: P[]): P[] => [
  ...people,
  ...others.filter(({ uid }, at) => ![...people, ...others.slice(0, at)].some((known) => known.uid === uid)),
]

/** A comment with the people that it mentions: their names stand behind the text, their ids travel beside it. */
export const withMentions = (text: string, mentioned: Member[]) => ({
  content: text + mentioned.map(({ real_name }) => ` @${real_name}`.replaceAll(',', ' ')).join(' '),
  atuids: mentioned.map(({ uid }) => uid).join(),
})
