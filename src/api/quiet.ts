let quiet = false

/** Whether the request that begins now covers the screen. */
export const isQuiet = () => quiet

/**
 * Asks without covering the screen: for the next page of a list, the assistant's work,
 * and whatever a page asks for by itself once it can be used.
 *
 *     const read = await quietly(() => api.ai.getFileContent<string>({ file_id }))
 *
 * It counts for the requests that begin at once, not for those behind an `await`.
 */
export function quietly<T>(ask: () => T): T {
  const before = quiet
  quiet = true
  try {
    return ask()
  } finally {
    quiet = before
  }
}
