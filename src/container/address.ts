/** Addresses are encoded and decoded only in this file. */
export type Query = Record<string, string>
export type Values = Record<string, unknown>

/** The part of a sign-in page's query that the next one needs: the invitation, and the page to open afterwards. */
export const signInValues = ({ inviterid, inviteType, inviteToken, callback }: Query) => ({ inviterid, inviteType, inviteToken, callback })

const asText = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value))

/** `?a=1&b=%7B…%7D`, or '' for an empty record. Lists and records become JSON, undefined values are left out. */
export function jsonToString(data: Values = {}): string {
  const pairs = Object.entries(data).filter(([, value]) => value !== undefined)
  return pairs.length ? `?${pairs.map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(asText(value))}`).join('&')}` : ''
}

/** Appends `query` to the query that `path` may already have. */
export function address(path: string, query?: Values): string {
  const queryText = jsonToString(query)
  return path.replace(/^[#/]+/, '') + (path.includes('?') ? queryText.replace('?', '&') : queryText)
}

/** A lone `%` in an address from outside is a percent sign, not an error. */
function decode(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text.replace(/(?:%[\da-f]{2})+/gi, (escapes) => {
      try {
        return decodeURIComponent(escapes)
      } catch {
        return escapes
      }
    })
  }
}

export function readAddress(text: string): { path: string; query: Query } {
  const [, path = '', queryText = ''] = /^[#/]*([^?]*)\??(.*)$/s.exec(text) ?? []
  // An unencoded web address may contain "&" and "=": everything behind "url=" is its value.
  const webAddress = /^url=(https?:\/\/.*)$/s.exec(queryText)
  if (webAddress) return { path, query: { url: webAddress[1]! } }
  const query: Query = {}
  for (const pair of queryText.split('&')) {
    const at = pair.indexOf('=')
    const key = decode(at < 0 ? pair : pair.slice(0, at))
    if (key) query[key] = at < 0 ? '' : decode(pair.slice(at + 1))
  }
  return { path, query }
}
