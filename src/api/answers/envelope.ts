/** How the server answers every request; `code` 0 means done. */
export interface Envelope<T> {
  code: number
  msg: string
  data: T
}

/** The `msg` for a used nonce with other data. The envelope's `data` is that of the first answer. */
export const REPEATED_REQUEST = '请求重复'

/** Stands at the end of an answer of the assistant that is not whole. */
export const ANSWER_INTERRUPTED = '回答中断，请重新提问。'

/** One page of a list. */
export interface ListPage<T> {
  data: T[]
  last_page: number
  current_page: number
  total: number
}
