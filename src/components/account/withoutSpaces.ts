/** For fields in which a blank can only be a slip of the thumb. */
export const withoutSpaces = (text: string) => text.replace(/\s/g, '')
