import type { Envelope } from './answers/envelope'
import type { ArgumentOrder, Data, Endpoint, Group, Id, SaveEndpoint, Verb } from './table'

type Serve = <T>(verb: Verb, path: string, data?: Data) => Promise<Envelope<T>>

interface ArgumentLists extends Record<ArgumentOrder, unknown[]> {
  '': []
  id: [id: Id]
  data: [data?: Data]
  'id data': [id: Id, data?: Data]
  'data id': [data: Data, id: Id]
}
type Arguments<E> = E extends Endpoint<infer T> ? ArgumentLists[T] : E extends SaveEndpoint<string> ? [data: Data] : [data: Data, id?: Id]

type Client<G> = {
  [K in keyof G]: { [F in keyof G[K]]: <T = unknown>(...args: Arguments<G[K][F]>) => Promise<Envelope<T>> }
}

/** Browsers resolve "." and ".." in a path, even as %2E: such an id is encoded twice. */
const segment = (id: Id) => encodeURIComponent(id).replace(/^\.\.?$/, (dots) => '%252E'.repeat(dots.length))

/** Turns every row of the tables into a function that sends its request. */
export function createApi<G extends Record<string, Group>>(groups: G, serve: Serve): Client<G> {
  function send({ verb, path, takes }: Endpoint, args: unknown[]) {
    const namedArgs = Object.fromEntries(takes.split(' ').map((name, place) => [name, args[place]]))
    const { id, data } = namedArgs as { id: Id; data?: Data }
    if (takes === 'id' && !path.includes(':id')) return serve(verb, path, { id })
    const address = path.replace(':id', () => segment(id))
    return serve(verb, address, data)
  }

  function toFunction(row: Endpoint | SaveEndpoint) {
    if ('verb' in row) return (...args: unknown[]) => send(row, args)
    return (data: Data, id?: Id) => send((row.idKey ? data[row.idKey] : id) ? row.update : row.create, [data, id])
  }

  const toFunctions = (group: Group) => Object.fromEntries(Object.entries(group).map(([name, row]) => [name, toFunction(row)]))
  const functions: unknown = Object.fromEntries(Object.entries(groups).map(([key, group]) => [key, toFunctions(group)]))
  return functions as Client<G>
}
