/** Splits a text before each group of three digits in its long figures. */
export const digitGroups = (text: string): string[] =>
  text
    .replace(/(\d+)(\.\d+)?/g, (figure, whole: string, decimals = '') =>
      // Four digits alone may be a year.
      whole.length < 5 && !decimals ? figure : whole.replace(/\B(?=(?:\d{3})+$)/g, '\n') + decimals,
    )
    .split('\n')
