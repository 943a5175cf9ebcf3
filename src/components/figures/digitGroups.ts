const LONG = 5

/** A text cut where the groups of three digits of a long figure begin. The text itself gets nothing between them. */
export const digitGroups = (text: string): string[] =>
  text
    .replace(/(\d+)(\.\d+)?/g, (figure, whole: string, rest = '') =>
      whole.length < LONG ? figure : whole.replace(/\B(?=(?:\d{3})+$)/g, '\n') + rest,
    )
    .split('\n')
