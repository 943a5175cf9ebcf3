import { home } from '../../src/api/groups/home.ts'
import { answers, refuse, told } from '../call.ts'
import { run } from '../db.ts'
import { mattersOf } from '../matters/matters.ts'
import { type Category, messages, unreadCount, unreadCounts } from '../people/notices.ts'
import { openItems } from '../schedule/schedule.ts'
import { signed } from '../secrets.ts'

const LATEST = 200

export default answers(home, {
  msgList({ data, user }) {
    const category = Number(data.type) as Category
    const status = data.status === undefined ? undefined : Number(data.status)
    const own = messages.all({ user_id: user.id, category, status }, `ORDER BY id DESC LIMIT ${LATEST}`)
    return {
      msg: {
        data: own.map((message) => ({ ...message, data: JSON.stringify(message.data) })),
        current_page: 1,
        last_page: 1,
        total: own.length,
      },
      unread_count: unreadCounts(user.id),
    }
  },
  msgRead({ data, user }) {
    run('UPDATE messages SET status = 1 WHERE user_id = ? AND category = ?', [user.id, Number(data.type)])
    return told('已全部设为已读')
  },
  msgPut({ data, id, user }) {
    const message = messages.get(id)
    if (message?.user_id !== user.id) refuse('消息不存在')
    messages.update(message.id, { status: Number(data.status) ? 1 : 0 })
  },
  analysisPersonal: ({ user, org }) => ({
    case_count: mattersOf(1, user, org).length,
    project_count: mattersOf(2, user, org).length,
    msg_count: unreadCount(user.id),
    record_count: openItems(user).length,
  }),
  rssUrl: ({ user, site }) => ({ url: `${site}calendar/${user.id}-${signed(`calendar ${user.id}`).slice(0, 32)}.ics` }),
})
