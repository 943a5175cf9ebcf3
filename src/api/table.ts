/** The rows of the endpoint tables. The server reads them too, so nothing here may import the app. */
export type Verb = 'get' | 'post' | 'put' | 'delete'
export type Id = string | number
export type Data = Record<string, unknown>

/** The arguments of a request function, in order. An id is sent in the data if the path has no `:id`. */
export type ArgumentOrder = '' | 'id' | 'data' | 'id data' | 'data id'

export interface Endpoint<T extends ArgumentOrder = ArgumentOrder> {
  verb: Verb
  /** `:id` stands where the id goes. */
  path: string
  takes: T
}

/** Saves: PUT with an id, POST without one. */
export interface SaveEndpoint<K extends string | undefined = string | undefined> {
  create: Endpoint<'data'>
  update: Endpoint<'data'> | Endpoint<'data id'>
  /** The key of `data` that holds the id. If undefined, the id is the second argument. */
  idKey: K
}

export type Group = Record<string, Endpoint | SaveEndpoint>

const hasId = (path: string) => path.includes(':id')

type Default<P extends string, D extends ArgumentOrder> = P extends `${string}:id${string}` ? D : 'data'

/** GET: with `:id` in the path it takes the id alone, else the data. */
export function get<P extends string, T extends ArgumentOrder = Default<P, 'id'>>(path: P, takes?: T): Endpoint<NoInfer<T>> {
  return { verb: 'get', path, takes: takes ?? ((hasId(path) ? 'id' : 'data') as T) }
}
export function post<T extends ArgumentOrder = 'data'>(path: string, takes?: T): Endpoint<NoInfer<T>> {
  return { verb: 'post', path, takes: takes ?? ('data' as T) }
}
/** PUT: with `:id` in the path it takes the data, then the id. */
export function put<P extends string, T extends ArgumentOrder = Default<P, 'data id'>>(path: P, takes?: T): Endpoint<NoInfer<T>> {
  return { verb: 'put', path, takes: takes ?? ((hasId(path) ? 'data id' : 'data') as T) }
}
/** DELETE: with `:id` in the path it takes the id alone, else the data. */
export function del<P extends string, T extends ArgumentOrder = Default<P, 'id'>>(path: P, takes?: T): Endpoint<NoInfer<T>> {
  return { verb: 'delete', path, takes: takes ?? ((hasId(path) ? 'id' : 'data') as T) }
}

/** `save('project')` takes (data, id): PUT `project/:id` when the id counts as true, else POST `project`. */
export function save(path: string): SaveEndpoint<undefined> {
  return { create: post(path), update: put(`${path}/:id`, 'data id'), idKey: undefined }
}
/** Like `save`, with one path for PUT and POST. PUT is chosen by the id in `data[idKey]`, or by the second argument without `idKey`. */
export function saveInPlace<K extends string | undefined = undefined>(path: string, idKey?: K): SaveEndpoint<NoInfer<K>> {
  return { create: post(path), update: put(path, 'data'), idKey: idKey as K }
}

/** Keeps the names and types of a table. */
export const defineGroup = <G extends Group>(table: G): G => table
