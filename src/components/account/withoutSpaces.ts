/** For fields in which a blank can only be a typing error. */
export const withoutSpaces = (text: string) => text.replace(/\s/g, '')
