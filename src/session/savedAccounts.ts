import { firmTime } from '@/domain/time/clock'
import { readSecret, removeSecret, saveSecret } from '@/phone/device/secureStorage'
import { SAVED_ACCOUNTS } from '@/store/sessionData'

const MAX_ACCOUNTS = 5

export interface SavedAccount {
  email: string
  /** "YYYY-MM-DD HH:mm" */
  loginTime: string
}

/** The accounts that signed in by e-mail on this phone, the latest first. */
export function savedAccounts(): SavedAccount[] {
  try {
    const accounts: unknown = JSON.parse(localStorage.getItem(SAVED_ACCOUNTS) ?? '[]')
    return Array.isArray(accounts) ? accounts : []
  } catch {
    return []
  }
}

const storeAccounts = (accounts: SavedAccount[]) => localStorage.setItem(SAVED_ACCOUNTS, JSON.stringify(accounts))

/** Puts the account first. Passwords are kept only in the phone's secure storage, and only for accounts on the list. */
export async function saveAccount(email: string, password: string) {
  const accounts = [{ email, loginTime: firmTime().format('YYYY-MM-DD HH:mm') }, ...savedAccounts().filter((it) => it.email !== email)]
  storeAccounts(accounts.slice(0, MAX_ACCOUNTS))
  await Promise.all([saveSecret(email, password), ...accounts.slice(MAX_ACCOUNTS).map((it) => removeSecret(it.email))])
}

export async function removeAccount(email: string) {
  storeAccounts(savedAccounts().filter((it) => it.email !== email))
  await removeSecret(email)
}

/** Empty when the phone does not know the password, or can no longer decrypt it. */
export const savedPassword = async (email: string) => (await readSecret(email).catch(() => undefined)) ?? ''
