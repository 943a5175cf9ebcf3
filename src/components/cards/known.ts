import type { Envelope } from '@/api'

/** A card that the server does not know, as it has told, is an empty one: asking again would not help. */
export const knownOrNone = <T>(answer: Envelope<T>): Envelope<T | null> => (answer.code === 1 ? { ...answer, code: 0, data: null } : answer)
