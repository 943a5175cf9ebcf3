import { ExpiringCache } from '../storage/memory.ts'

const proofs = new ExpiringCache<true>(30 * 60_000)

/** Remembers for a while that this was proved. */
export const saveProof = (...parts: (string | number)[]) => proofs.set(true, ...parts)
export const isProved = (...parts: (string | number)[]) => proofs.get(...parts) === true
