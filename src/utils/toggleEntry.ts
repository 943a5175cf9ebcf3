/** The list without the entry, or with it at the end. */
export const toggleEntry = <T>(list: T[], entry: T) => (list.includes(entry) ? list.filter((it) => it !== entry) : [...list, entry])
