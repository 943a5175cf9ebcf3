import { createHash } from 'node:crypto'

type Part = string | number
/** However long the texts from outside are, they take the same room. */
const keyOf = (about: Part[]) =>
  createHash('sha256')
    .update(JSON.stringify(about.map(String)))
    .digest('base64')

/** What the server remembers for a while beside the database, in which a refused request leaves nothing. */
export class Memory<T> {
  private readonly kept = new Map<string, { value: T; until: number }>()
  constructor(private readonly minutes: number) {}

  get(...about: Part[]): T | undefined {
    const found = this.kept.get(keyOf(about))
    return found && found.until > Date.now() ? found.value : undefined
  }

  set(value: T, ...about: Part[]) {
    const now = Date.now()
    // All stay equally long, so what is over stands first.
    for (const [key, { until }] of this.kept) {
      if (until > now) break
      this.kept.delete(key)
    }
    const key = keyOf(about)
    this.kept.delete(key)
    this.kept.set(key, { value, until: now + this.minutes * 60_000 })
  }
}
