import { md5, sha256 } from '../../utils/digest.ts'

/** What is signed: every value as text, in the order of the keys. */
export function canonicalText(values: Record<string, string>): string {
  const keys = Object.keys(values).sort()
  return keys.length ? `{${keys.map((key) => `${JSON.stringify(key)}:${JSON.stringify(values[key])}`).join()}}` : '[]'
}

/** The signature of a request to this path at this time; the app signs with it and the server verifies. */
export const signature = (path: string, timestamp: string, text: string) => btoa(sha256(md5(path) + md5(timestamp) + sha256(text)))
