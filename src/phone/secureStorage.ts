const secrets = new Map<string, string>()
export const readSecret = async (key: string) => secrets.get(key)
export const keepSecret = async (key: string, value: string) => void secrets.set(key, value)
export const forgetSecret = async (key: string) => void secrets.delete(key)
