/** How the server answers every request; `code` 0 means done. */
export interface Envelope<T> {
  code: number
  msg: string
  data: T
}

/** One page of a list. */
export interface ListPage<T> {
  data: T[]
  last_page: number
  current_page: number
  total: number
}
