/** A text cut where the groups of three digits of a long figure begin. The text itself gets nothing between them. */
export const digitGroups = (text: string): string[] =>
  text
    .replace(/(\d+)(\.\d+)?/g, (figure, whole: string, decimals = '') =>
      // Four digits alone may be a year.
      whole.length < 5 && !decimals ? figure : whole.replace(/\B(?=(?:\d{3})+$)/g, '\n') + decimals,
    )
    .split('\n')
