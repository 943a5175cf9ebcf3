import { createHash } from 'node:crypto'

type Part = string | number
/** However long the texts from outside are, they take the same room. */
const keyOf = (about: Part[]) =>
  createHash('sha256')
    .update(JSON.stringify(about.map(String)))
    .digest('base64')

type Entries<T> = Map<string, { value: T; until: number }>

/** What the server remembers for a while beside the database, in which a refused request leaves nothing. */
export class Memory<T> {
  // Two maps take turns: the older one goes as a whole once everything in it is over.
  private newer: Entries<T> = new Map()
  private older: Entries<T> = new Map()
  private turn = 0
  private taken = 0
  /** Of what takes much room only so many bytes are kept; what was remembered last stays the longest. */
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
    const size = value instanceof Uint8Array ? value.length : 0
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

/** Tells whether a key comes for the first time in a while. */
export function firstTime(span: number) {
  const seen = new Memory<true>(span)
  return (key: string): boolean => {
    if (seen.get(key)) return false
    seen.set(true, key)
    return true
  }
}
