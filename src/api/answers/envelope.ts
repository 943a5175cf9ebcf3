/** How the server answers every request; `code` 0 means done. */
export interface Envelope<T> {
  code: number
  msg: string
  data: T
}

/** The `msg` for a used nonce with other data. The envelope's `data` is that of the first answer. */
export const REPEATED_REQUEST = '请求重复'

/** One page of a list. */
export interface ListPage<T> {
  data: T[]
  last_page: number
  current_page: number
  total: number
}
