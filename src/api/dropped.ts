import { onScopeDispose } from 'vue'

const listeners = new Set<() => void>()

/** Tells the component that a request ended without calling back: what waits for an answer waits no longer. */
export function onRequestDropped(listener: () => void) {
  listeners.add(listener)
  onScopeDispose(() => listeners.delete(listener), true)
}

/** The result of a request whose caller shall not go on. */
export function drop(): Promise<never> {
  for (const listener of listeners) listener()
  return new Promise(() => {})
}
