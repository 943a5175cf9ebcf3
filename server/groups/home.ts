import { home } from '../../src/api/groups/home.ts'
import type { AppMessage } from '../../src/domain/people/notices.ts'
import { defineRoutes, forClients, withMessage } from '../call.ts'
import { countMattersInSpace } from '../matters/access/scope.ts'
import { type Category, messages, unreadCount, unreadCounts } from '../people/notices.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { countOpenItems } from '../schedule/lists.ts'
import { calendarPath } from '../schedule/subscription.ts'
import { run } from '../storage/db.ts'

const MAX_MESSAGES = 200

export default defineRoutes(home, {
  msgList: forClients(({ data, user }) => {
    const category = readInteger(data.type) as Category
    const status = data.status === undefined ? {} : { status: readInteger(data.status) }
    const ownMessages = messages.all({ user_id: user.id, category, ...status }, `ORDER BY id DESC LIMIT ${MAX_MESSAGES}`)
    return {
      msg: {
        data: ownMessages.map((message): AppMessage => ({ ...message, data: JSON.stringify(message.data) })),
        current_page: 1,
        last_page: 1,
        total: ownMessages.length,
      },
      unread_count: unreadCounts(user.id),
    }
  }),
  msgRead: forClients(({ data, user }) => {
    run('UPDATE messages SET status = 1 WHERE user_id = ? AND category = ?', [user.id, readInteger(data.type)])
    return withMessage('已全部设为已读')
  }),
  msgPut: forClients(({ data, id, user }) => {
    const message = messages.get(id)
    if (message?.user_id !== user.id) refuse('消息不存在')
    messages.update(message.id, { status: Number(data.status) ? 1 : 0 })
  }),
  analysisPersonal: forClients((call) => ({
    case_count: countMattersInSpace(1, call),
    project_count: countMattersInSpace(2, call),
    msg_count: unreadCount(call.user.id),
    record_count: countOpenItems(call),
  })),
  rssUrl({ user, rights, site }) {
    rights.need('subCanlendar')
    return { url: site + calendarPath(user) }
  },
})
