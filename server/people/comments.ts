import type { Call } from '../call.ts'
import { table } from '../db.ts'
import { refuse } from '../refusal.ts'

/** What somebody wrote on a record. */
export interface Comment {
  id: number
  /** What it is about: 4 a schedule item. */
  linktype: number
  linkid: number
  user_id: number
  content: string
  created_at: string
}
export const comments = table<Comment>(
  'comments',
  { linktype: 'integer', linkid: 'integer', user_id: 'integer', content: 'text', created_at: 'text' },
  ['linktype, linkid, id'],
)

/** The comments on one record, for somebody who may see it. */
export interface Thread {
  /** What the staff write to each other is not for a client of the firm. */
  hidden?: boolean
  add: boolean
  /** May delete those of others too. */
  del: boolean
  /** Tells colleagues that they were mentioned. */
  mention(people: number[]): void
}
type Opener = (call: Call, linkid: number) => Thread

const openers = new Map<number, Opener>()

/** Says who may comment on the records of one kind; who may not see the record is refused. */
export const commentsOn = (linktype: number, open: Opener) => openers.set(linktype, open)

export function threadOf(call: Call, linktype: number, linkid: number): Thread {
  const open = openers.get(linktype) ?? refuse('该内容不支持评论')
  return open(call, linkid)
}
