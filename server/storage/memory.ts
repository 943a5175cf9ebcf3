import { createHash } from 'node:crypto'

type Part = string | number
/** Keys are digests: long texts from requests take no more memory than short ones. */
const keyOf = (about: Part[]) =>
  createHash('sha256')
    .update(JSON.stringify(about.map(String)))
    .digest('base64')

/** The bytes that an entry takes besides its value, roughly. */
const ENTRY = 300
type Entries<T> = Map<string, { value: T; until: number }>

/** Values kept in memory for `span` milliseconds. Unlike rows, they outlast the rollback of a refused request. */
export class ExpiringCache<T> {
  // New entries go into `newer`, which later replaces `older`: expired entries are dropped with their whole map.
  private newer: Entries<T> = new Map()
  private older: Entries<T> = new Map()
  private turn = 0
  private taken = 0
  /** `room` limits the bytes of all entries; the oldest are dropped first. */
  constructor(
    private readonly span: number,
    private readonly room = Number.POSITIVE_INFINITY,
  ) {}

  get(...about: Part[]): T | undefined {
    const key = keyOf(about)
    const found = this.newer.get(key) ?? this.older.get(key)
    return found && found.until > Date.now() ? found.value : undefined
  }

  set(value: T, ...about: Part[]) {
    const until = Date.now() + this.span
    const size = ENTRY + (value instanceof Uint8Array ? value.length : 0)
    if (this.turn <= Date.now() || this.taken + size > this.room / 2) {
      this.older = this.newer
      this.newer = new Map()
      this.taken = 0
      this.turn = until
    }
    this.taken += size
    this.newer.set(keyOf(about), { value, until })
  }
}

/** Returns a function that tells whether a key has not come within the last `span` milliseconds. */
export function createRepeatFilter(span: number) {
  const seen = new ExpiringCache<true>(span)
  return (key: string): boolean => {
    if (seen.get(key)) return false
    seen.set(true, key)
    return true
  }
}
