const MINUTES = 30

const proofs = new Map<string, number>()
const keyOf = (parts: (string | number)[]) => JSON.stringify(parts.map(String))

/** Remembers for a while that this was proved. */
export const keepProof = (...parts: (string | number)[]) => void proofs.set(keyOf(parts), Date.now() + MINUTES * 60_000)
export const isProved = (...parts: (string | number)[]) => (proofs.get(keyOf(parts)) ?? 0) > Date.now()
