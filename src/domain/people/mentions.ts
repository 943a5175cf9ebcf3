export interface Member {
  uid: number
  real_name: string
}

/** `people`, then those of `others` who are not in it yet. No `uid` is added twice. */
export const withPeople = <P extends Member>(people: P[], others: P[]): P[] => [
  ...people,
  ...others.filter(({ uid }, at) => ![...people, ...others.slice(0, at)].some((known) => known.uid === uid)),
]

/** A comment with its mentions: the names follow the text, the ids go into `atuids`. */
export const withMentions = (text: string, mentioned: Member[]) => ({
  content: text + mentioned.map(({ real_name }) => ` @${real_name}`.replaceAll(',', ' ')).join(' '),
  atuids: mentioned.map(({ uid }) => uid).join(),
})
