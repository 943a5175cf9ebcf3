import { isNative } from '@/utils/native'

/** Browsers have no secure storage: passwords are kept only until the page closes. */
const browserSecrets = new Map<string, string>()

const plugin = () => import('@aparajita/capacitor-secure-storage')

export async function readSecret(key: string): Promise<string | undefined> {
  if (!isNative()) return browserSecrets.get(key)
  const { SecureStorage } = await plugin()
  return (await SecureStorage.getItem(key)) ?? undefined
}

export async function saveSecret(key: string, value: string): Promise<void> {
  if (!isNative()) return void browserSecrets.set(key, value)
  const { SecureStorage } = await plugin()
  await SecureStorage.setItem(key, value)
}

export async function removeSecret(key: string): Promise<void> {
  if (!isNative()) return void browserSecrets.delete(key)
  const { SecureStorage } = await plugin()
  await SecureStorage.removeItem(key)
}
