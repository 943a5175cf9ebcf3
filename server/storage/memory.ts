import { createHash } from 'node:crypto'

type Part = string | number
/** Keys are digests: long texts from requests take no more memory than short ones. */
const keyOf = (keyParts: Part[]) =>
  createHash('sha256')
    .update(JSON.stringify(keyParts.map(String)))
    .digest('base64')

/** The bytes that an entry takes besides its value, roughly. */
const ENTRY_BYTES = 300
type Entries<T> = Map<string, { value: T; expiresAt: number }>

/** Values kept in memory for `lifetime` milliseconds. Unlike rows, they outlast the rollback of a refused request. */
export class ExpiringCache<T> {
  // New entries go into `newer`, which later replaces `older`: expired entries are dropped with their whole map.
  private newer: Entries<T> = new Map()
  private older: Entries<T> = new Map()
  private rotationTime = 0
  private usedBytes = 0
  /** `maxBytes` limits the bytes of all entries; the oldest are dropped first. */
  constructor(
    private readonly lifetime: number,
    private readonly maxBytes = Number.POSITIVE_INFINITY,
  ) {}

  get(...keyParts: Part[]): T | undefined {
    const key = keyOf(keyParts)
    const entry = this.newer.get(key) ?? this.older.get(key)
    return entry && entry.expiresAt > Date.now() ? entry.value : undefined
  }

  set(value: T, ...keyParts: Part[]) {
    const expiresAt = Date.now() + this.lifetime
    const size = ENTRY_BYTES + (value instanceof Uint8Array ? value.length : 0)
    if (this.rotationTime <= Date.now() || this.usedBytes + size > this.maxBytes / 2) {
      this.older = this.newer
      this.newer = new Map()
      this.usedBytes = 0
      this.rotationTime = expiresAt
    }
    this.usedBytes += size
    this.newer.set(keyOf(keyParts), { value, expiresAt })
  }
}

/** Returns a function that tells whether a key has not come within the last `lifetime` milliseconds. */
export function createRepeatFilter(lifetime: number) {
  const recentKeys = new ExpiringCache<true>(lifetime)
  return (key: string): boolean => {
    if (recentKeys.get(key)) return false
    recentKeys.set(true, key)
    return true
  }
}
