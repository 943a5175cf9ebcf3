import type { Server } from 'socket.io'
import { type AppMessage, isAboutDeletion, noticeTarget } from '../../src/domain/people/notices.ts'
import { afterCommit, defineTable, IN_LIST, queryRow, queryRows, run } from '../storage/db.ts'
import { now } from '../time.ts'
import { pushTo } from './push.ts'

/** 1 working together, 2 schedule, 3 approvals, 4 announcements. */
export type Category = 1 | 2 | 3 | 4

export interface Message {
  id: number
  user_id: number
  category: Category
  /** The subject of the notice, which decides the page that it opens. */
  type: number
  typet_text: string
  action: string
  /** The codes and words of its object, and as `org_id` the organisation that keeps it. */
  data: { org_id?: number } & Record<string, unknown>
  /** 0 unread, 1 read. */
  status: number
  /** The picture of the user who caused the notice. */
  user_avatar: string
  add_uid_text: string
  created_at: string
  updated_at: string
}
/** The schedule item, request or announcement that a notice is about. */
const SUBJECT =
  "coalesce(json_extract(data, '$.rcode'), json_extract(data, '$.record_rcode'), json_extract(data, '$.code'), json_extract(data, '$.notice_id'))"
export const messages = defineTable<Message>(
  'messages',
  {
    user_id: 'integer',
    category: 'integer',
    type: 'integer',
    typet_text: 'text',
    action: 'text',
    data: 'json',
    status: 'integer',
    user_avatar: 'text',
    add_uid_text: 'text',
    created_at: 'text',
    updated_at: 'text',
  },
  ['user_id, category, status', SUBJECT],
)

let channel: Server | undefined
export const openChannel = (server: Server) => void (channel = server)

const userRoom = (id: number) => `user ${id}`
const sessionRoom = (id: number) => `session ${id}`

/** From now on this connection receives the user's notices, and nobody else's, until the session ends. */
export function bindConnection(userId: number, session: number, sid: string) {
  const socket = channel?.sockets.sockets.get(sid)
  if (!socket) return
  for (const room of socket.rooms) if (room !== sid) socket.leave(room)
  socket.join([userRoom(userId), sessionRoom(session)])
}
export const closeConnections = (session: number) => channel?.in(sessionRoom(session)).disconnectSockets()

/** Sends something to wherever the user has the app open; nothing of it is stored. */
export const sendLive = (userId: number, event: string, data: unknown) => channel?.to(userRoom(userId)).emit(event, { data })

type Notice = Pick<Message, 'category' | 'type' | 'typet_text' | 'action' | 'data'> & Partial<Pick<Message, 'user_avatar' | 'add_uid_text'>>

/** The page that a notice opens, as the app reads it from a push message. */
function pushUrl(notice: AppMessage): string {
  const target = isAboutDeletion(notice) ? undefined : noticeTarget(notice)
  return target ? JSON.stringify({ url: target.path, ...target.query }) : ''
}

/** Stores a notice for the user, and shows it at once where the app is open and on their phones. */
export function notify(userId: number, notice: Notice): Message {
  const message = messages.insert({ ...notice, user_id: userId, status: 0, created_at: now(), updated_at: now() })
  const { type, action, data, status, typet_text: title } = message
  const appMessage: AppMessage = { type, action, data: JSON.stringify(data), status }
  afterCommit(() => {
    channel?.to(userRoom(userId)).emit(`user_${userId}`, appMessage)
    pushTo(userId, { title, content: action, url: pushUrl(appMessage), badge: unreadCount(userId) })
  })
  return message
}

/** Notices of a deleted record say so, and the app opens nothing for them. For a series only those about the days between `from` and `to`. */
export const markNoticesAsDeleted = (recordKind: string, key: string | number, title: string, from = '', to = '9999') =>
  run(
    `UPDATE messages SET action = ?
     WHERE ${SUBJECT} = ? AND action NOT LIKE '删除%' AND coalesce(json_extract(data, '$.repeat_modify_date'), '') BETWEEN ? AND ?`,
    [`删除了${recordKind}：${title}`, key, from, to],
  )

/** Removes unread notices that ask for a decision on a request, before it asks anew. */
export const removeDecisionNotices = (code: string) =>
  run(`DELETE FROM messages WHERE ${SUBJECT} = ? AND status = 0 AND action LIKE '%提交了%'`, [code])

/** Removes the user's notices from these organisations: they name cases and people there. */
export const removeOrgNotices = (userId: number, orgIds: number[]) =>
  run(`DELETE FROM messages WHERE user_id = ? AND json_extract(data, '$.org_id') ${IN_LIST}`, [userId, JSON.stringify(orgIds)])

export const unreadCount = (userId: number) =>
  queryRow<{ count: number }>('SELECT count(*) AS count FROM messages WHERE user_id = ? AND status = 0', [userId])!.count

export function unreadCounts(userId: number): Record<string, number> {
  const counts = { type1: 0, type2: 0, type3: 0, type4: 0 }
  for (const { category, count } of queryRows<{ category: Category; count: number }>(
    'SELECT category, count(*) AS count FROM messages WHERE user_id = ? AND status = 0 GROUP BY category',
    [userId],
  )) {
    counts[`type${category}`] = count
  }
  return counts
}
