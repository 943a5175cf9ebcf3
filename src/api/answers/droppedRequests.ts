import { onScopeDispose } from 'vue'

const listeners = new Set<() => void>()

/** Calls `listener` when a request has ended but its promise never settles, so that the component stops waiting. */
export function onRequestDropped(listener: () => void) {
  listeners.add(listener)
  onScopeDispose(() => listeners.delete(listener), true)
}

/** A promise that never settles, for a request whose caller must not continue. */
export function dropRequest(): Promise<never> {
  for (const listener of listeners) listener()
  return new Promise(() => {})
}
