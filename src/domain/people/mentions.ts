export interface Member {
  uid: number
  real_name: string
}

/** A comment with the people that it mentions: their names stand behind the text, their ids travel beside it. */
export const withMentions = (text: string, mentioned: Member[]) => ({
  content: text + mentioned.map(({ real_name }) => ` @${real_name}`.replaceAll(',', ' ')).join(' '),
  atuids: mentioned.map(({ uid }) => uid).join(),
})
