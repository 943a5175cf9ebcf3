/** Ends a request with a message for the user; nothing of it is stored. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 1,
    readonly data: unknown = null,
  ) {
    super(message)
  }
}
export function refuse(message: string, data?: unknown): never {
  throw new Refusal(message, 1, data)
}
