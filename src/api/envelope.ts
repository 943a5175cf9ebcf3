/** How the server answers every request; `code` 0 means done. */
export interface Envelope<T> {
  code: number
  msg: string
  data: T
}

/** Refuses a request under a used nonce that says something else; its `data` is what the first one was answered with. */
export const REPEATED = '请求重复'

/** One page of a list. */
export interface ListPage<T> {
  data: T[]
  last_page: number
  current_page: number
  total: number
}
