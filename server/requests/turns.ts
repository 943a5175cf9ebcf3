import { refuse } from '../refusal.ts'

/** Rounds of the event loop between two turns. The server accepts a single new connection in each, and reads it in a later one. */
const ROUNDS = 20
async function acceptConnections() {
  for (let round = 0; round < ROUNDS; round++) await new Promise((resolve) => setImmediate(resolve))
}

let latestTurn: Promise<unknown> = Promise.resolve()
/** The latest turn of each account or guest. */
const latestTurnOf = new Map<string | number, Promise<unknown>>()
/** Requests run in turn. Each account has one place in the queue: its next request joins after the former had its turn. */
export async function waitForTurn(accountId: string | number) {
  const ownTurn = Promise.resolve(latestTurnOf.get(accountId)).then(() => {
    latestTurn = latestTurn.then(acceptConnections)
    return latestTurn
  })
  latestTurnOf.set(accountId, ownTurn)
  await ownTurn
  if (latestTurnOf.get(accountId) === ownTurn) latestTurnOf.delete(accountId)
}

/** Requests of one account at the same time, with all its phones. Thousands of long ones would fill the memory. */
const MAX_CONCURRENT = 100
const runningRequests = new Map<number, number>()
/** Stands for all guests together while WeChat or Apple is asked about them: each question opens a connection. */
export const GUESTS = 0
/** Takes a request of an account unless too many others of it are under way. */
export async function limitConcurrency<T>(user: number, handle: () => Promise<T>): Promise<T> {
  const running = runningRequests.get(user) ?? 0
  if (running >= MAX_CONCURRENT) refuse('操作过于频繁，请稍后再试')
  runningRequests.set(user, running + 1)
  try {
    return await handle()
  } finally {
    runningRequests.set(user, runningRequests.get(user)! - 1)
  }
}
