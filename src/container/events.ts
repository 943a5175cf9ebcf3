/** Events between pages and services that do not import each other. */
interface AppEvents {
  /** A user has signed in: open the live channel. */
  initSocketEvent: undefined
  /** A piece of an AI answer that came over the live channel. */
  AiChat_update: unknown
  /** Somebody else has changed the user's schedule, or a new day has begun. */
  scheduleChanged: undefined
  /** A new matter was created for a picker: the number of its kind. */
  groupUpdateList: string
}
type Listener<K extends keyof AppEvents> = (payload: AppEvents[K]) => void

const listeners = new Map<keyof AppEvents, Set<Listener<never>>>()

export function on<K extends keyof AppEvents>(name: K, listener: Listener<K>) {
  const all = listeners.get(name) ?? new Set()
  listeners.set(name, all.add(listener as Listener<never>))
}

/** Without `listener`, all listeners of the event are removed. */
export function off<K extends keyof AppEvents>(name: K, listener?: Listener<K>) {
  if (listener) listeners.get(name)?.delete(listener as Listener<never>)
  else listeners.delete(name)
}

export function emit<K extends keyof AppEvents>(name: K, ...[payload]: undefined extends AppEvents[K] ? [AppEvents[K]?] : [AppEvents[K]]) {
  for (const listener of [...(listeners.get(name) ?? [])]) (listener as Listener<K>)(payload as AppEvents[K])
}
