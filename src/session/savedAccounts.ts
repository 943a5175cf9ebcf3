import { firmTime } from '@/domain/time/clock'
import { forgetSecret, keepSecret, readSecret } from '@/phone/device/secureStorage'
import { SAVED_ACCOUNTS } from '@/store/kept'

const MOST = 5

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

const keep = (accounts: SavedAccount[]) => localStorage.setItem(SAVED_ACCOUNTS, JSON.stringify(accounts))

/** Puts the account first. Passwords are kept only in the phone's secure storage, and only for accounts on the list. */
export async function saveAccount(email: string, password: string) {
  const all = [{ email, loginTime: firmTime().format('YYYY-MM-DD HH:mm') }, ...savedAccounts().filter((it) => it.email !== email)]
  keep(all.slice(0, MOST))
  await Promise.all([keepSecret(email, password), ...all.slice(MOST).map((it) => forgetSecret(it.email))])
}

export async function removeAccount(email: string) {
  keep(savedAccounts().filter((it) => it.email !== email))
  await forgetSecret(email)
}

export const savedPassword = async (email: string) => (await readSecret(email)) ?? ''
