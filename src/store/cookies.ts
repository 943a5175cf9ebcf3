import { cookie_prefix, storage_domain } from '@/settings'

interface Cookie {
  name: string
  /** JSON, URI-encoded as in the header. */
  value: string
  domain: string
}

const JAR = '__cookie_store__'

function jar(): Cookie[] {
  try {
    const cookies: unknown = JSON.parse(localStorage.getItem(JAR) ?? '[]')
    return Array.isArray(cookies) ? cookies : []
  } catch {
    return []
  }
}

const ours = () => jar().filter(({ domain }) => domain === storage_domain)

// Browsers ignore a `cookie` header set by code and send only the cookies in `document.cookie`.
const tellBrowser = ({ name, value }: Omit<Cookie, 'domain'>, rest = '') => {
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store interface is missing in Safari and over plain http
  document.cookie = `${name}=${value}; path=/; SameSite=Lax${rest}`
}

function nameOf(key: string) {
  if (!key) throw new Error('没有找到key。')
  if (typeof key === 'object') throw new Error('key不能是一个对象。')
  return cookie_prefix + key
}

function replace(name: string, value?: string) {
  const others = jar().filter((it) => it.name !== name || it.domain !== storage_domain)
  const cookies = value === undefined ? others : [...others, { name, value, domain: storage_domain }]
  localStorage.setItem(JAR, JSON.stringify(cookies))
}

/** Values that the server receives with every request. */
export const cookieStorage = {
  keys: () => ours().map(({ name }) => name.slice(cookie_prefix.length)),

  /** {} for a missing or unreadable cookie. */
  get(key: string): unknown {
    const name = nameOf(key)
    try {
      return JSON.parse(decodeURIComponent(ours().find((it) => it.name === name)!.value))
    } catch {
      return {}
    }
  },

  set(key: string, value: unknown) {
    const cookie = { name: nameOf(key), value: encodeURIComponent(JSON.stringify(value)) }
    replace(cookie.name, cookie.value)
    tellBrowser(cookie)
  },

  remove(key: string) {
    const name = nameOf(key)
    replace(name)
    tellBrowser({ name, value: '' }, '; max-age=-1')
  },
}

/** The header that carries the server's cookies. */
export const cookieHeader = () =>
  ours()
    .map(({ name, value }) => `${name}=${value}`)
    .join(';')

// The browser drops these cookies when it closes: they are set again from the jar.
for (const cookie of ours()) tellBrowser(cookie)
