import type { Call } from '../call.ts'
import { refuse } from '../refusal.ts'
import { defineTable } from '../storage/db.ts'
import type { User } from './accounts.ts'

export interface Comment {
  id: number
  /** The kind of record, such as 4 for a schedule item. */
  linktype: number
  linkid: number
  user_id: number
  content: string
  created_at: string
}
export const comments = defineTable<Comment>(
  'comments',
  { linktype: 'integer', linkid: 'integer', user_id: 'integer', content: 'text', created_at: 'text' },
  ['linktype, linkid, id'],
)

/** The comments on one record, for somebody who may see it. */
export interface Thread {
  /** True for clients of the firm: the staff's comments are not shown to them. */
  hidden?: boolean
  add: boolean
  /** May delete those of others too. */
  del: boolean
  /** Tells colleagues that they were mentioned. Returns those who may see the record: nobody else is told. */
  mention(people: number[]): User[]
}
type OpenThread = (call: Call, linkid: number) => Thread

const threadOpeners = new Map<number, OpenThread>()

/** Registers who may comment on one kind of record. `openThread` refuses users who may not see the record. */
export const registerComments = (linktype: number, openThread: OpenThread) => threadOpeners.set(linktype, openThread)

export function threadOf(call: Call, linktype: number, linkid: number): Thread {
  const openThread = threadOpeners.get(linktype) ?? refuse('该内容不支持评论')
  return openThread(call, linkid)
}
