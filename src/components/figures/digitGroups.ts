/** Splits a text before each group of three digits in its figures. */
export const digitGroups = (text: string): string[] =>
  text
    .replace(/(\d+)(\.\d+)?(年?)/g, (figure, whole: string, decimals = '', year) =>
      year ? figure : whole.replace(/\B(?=(?:\d{3})+$)/g, '\n') + decimals,
    )
    .split('\n')
