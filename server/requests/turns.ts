import { refuse } from '../refusal.ts'

/** Rounds of the event loop between two turns. The server accepts a single new connection in each, and reads it in a later one. */
const ROUNDS = 20
async function acceptOthers() {
  for (let round = 0; round < ROUNDS; round++) await new Promise((resolve) => setImmediate(resolve))
}

let turn: Promise<unknown> = Promise.resolve()
/** The latest turn of each account or guest. */
const asked = new Map<string | number, Promise<unknown>>()
/** Requests run in turn. Each account has one place in the queue: its next request joins after the former had its turn. */
export async function nextTurn(who: string | number) {
  const own = Promise.resolve(asked.get(who)).then(() => {
    turn = turn.then(acceptOthers)
    return turn
  })
  asked.set(who, own)
  await own
  if (asked.get(who) === own) asked.delete(who)
}

/** Requests of one account at the same time, with all its phones. Thousands of long ones would fill the memory. */
const MOST_AT_ONCE = 100
const underWay = new Map<number, number>()
/** Takes a request of an account unless too many others of it are under way. */
export async function besideOthers<T>(user: number, take: () => Promise<T>): Promise<T> {
  const others = underWay.get(user) ?? 0
  if (others >= MOST_AT_ONCE) refuse('操作过于频繁，请稍后再试')
  underWay.set(user, others + 1)
  try {
    return await take()
  } finally {
    underWay.set(user, underWay.get(user)! - 1)
  }
}
