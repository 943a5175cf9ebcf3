export const dial = async (number: string) => void open(`tel:${number}`, '_self')
