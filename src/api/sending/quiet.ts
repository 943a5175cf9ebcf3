let quiet = false

/** True while `quietly` runs: a request that begins now shows no loading indicator. */
export const isQuiet = () => quiet

/**
 * Sends requests without the loading indicator: for the next page of a list, for the assistant,
 * and for what a page loads while the user can already use it.
 *
 *     const read = await quietly(() => api.ai.getFileContent<string>({ file_id }))
 *
 * It counts only for requests that begin at once, not for those after an `await`.
 */
export function quietly<T>(sendRequests: () => T): T {
  const wasQuiet = quiet
  quiet = true
  try {
    return sendRequests()
  } finally {
    quiet = wasQuiet
  }
}
