/** Moves between the entries of the browser's history. Each entry holds the list of the pages that were open. */

/** Milliseconds after which `travel` no longer waits for the `popstate` event. */
const POPSTATE_TIMEOUT = 500

let onArrival: (() => void) | undefined
const travel = (steps: number, entry?: NavigationHistoryEntry) =>
  new Promise<void>((resolve) => {
    onArrival = resolve
    setTimeout(resolve, POPSTATE_TIMEOUT)
    if (entry) navigation.traverseTo(entry.key).committed?.catch(() => undefined)
    else history.go(steps)
  })

/** Whether the `popstate` event that has just come belongs to `travelTo`, not to the user. If so, `travelTo` goes on. */
export function isOwnTravel(): boolean {
  if (!onArrival) return false
  onArrival()
  onArrival = undefined
  return true
}

/** The history entry `steps` away. A full history has dropped its oldest entries: then the oldest that is still the app's. */
function findAppEntry(steps: number): NavigationHistoryEntry | undefined {
  const entries = navigation.entries()
  const { index } = navigation.currentEntry!
  if (steps > 0) return entries[index + steps]
  return entries.slice(Math.max(0, index + steps), index).find(({ sameDocument }) => sameDocument)
}

/** Moves to the entry that holds so many pages. */
export async function travelTo(pageCount: number) {
  const steps = () => pageCount - ((history.state as unknown[] | null)?.length ?? 1)
  // Navigation inside an iframe adds steps to `history` that send no `popstate`. `navigation` does not count them.
  // In some versions of Safari it does not know the pages that were opened by `pushState`.
  const hasNavigation = 'navigation' in window && navigation.currentEntry?.url === location.href
  for (let tries = 0; steps() && tries < 20; tries++) {
    const entry = hasNavigation ? findAppEntry(steps()) : undefined
    if (hasNavigation && !entry) break
    await travel(steps(), entry)
  }
  onArrival = undefined
}
