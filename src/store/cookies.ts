import { cookie_prefix, storage_domain } from '@/settings'

interface Cookie {
  name: string
  /** JSON, URI-encoded as in the header. */
  value: string
  domain: string
}

const JAR_KEY = '__cookie_store__'

function readJar(): Cookie[] {
  try {
    const cookies: unknown = JSON.parse(localStorage.getItem(JAR_KEY) ?? '[]')
    return Array.isArray(cookies) ? cookies : []
  } catch {
    return []
  }
}

/** The jar of this browser tab. In local storage may be that of another tab, where the user works in another space. */
let jar = readJar()
const serverCookies = () => jar.filter(({ domain }) => domain === storage_domain)

// Browsers ignore a `cookie` header set by code and send only the cookies in `document.cookie`.
const writeBrowserCookie = ({ name, value }: Omit<Cookie, 'domain'>, attributes = '') => {
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store interface is missing in Safari and over plain http
  document.cookie = `${name}=${value}; path=/; SameSite=Lax${attributes}`
}

function cookieNameOf(key: string) {
  if (!key) throw new Error('没有找到key。')
  if (typeof key === 'object') throw new Error('key不能是一个对象。')
  return cookie_prefix + key
}

function replaceCookie(name: string, value?: string) {
  const otherCookies = jar.filter((it) => it.name !== name || it.domain !== storage_domain)
  jar = value === undefined ? otherCookies : [...otherCookies, { name, value, domain: storage_domain }]
  localStorage.setItem(JAR_KEY, JSON.stringify(jar))
}

/** Values that the server receives with every request. */
export const cookieStorage = {
  keys: () => serverCookies().map(({ name }) => name.slice(cookie_prefix.length)),

  /** {} for a missing or unreadable cookie. */
  get(key: string): unknown {
    const name = cookieNameOf(key)
    try {
      return JSON.parse(decodeURIComponent(serverCookies().find((it) => it.name === name)!.value))
    } catch {
      return {}
    }
  },

  set(key: string, value: unknown) {
    const cookie = { name: cookieNameOf(key), value: encodeURIComponent(JSON.stringify(value)) }
    replaceCookie(cookie.name, cookie.value)
    writeBrowserCookie(cookie)
  },

  remove(key: string) {
    const name = cookieNameOf(key)
    replaceCookie(name)
    writeBrowserCookie({ name, value: '' }, '; max-age=-1')
  },
}

/** The header that carries the server's cookies. */
export const cookieHeader = () =>
  serverCookies()
    .map(({ name, value }) => `${name}=${value}`)
    .join(';')

// The browser drops these cookies when it closes: they are set again from the jar.
for (const cookie of serverCookies()) writeBrowserCookie(cookie)
