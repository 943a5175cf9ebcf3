import { comment } from '../../src/api/groups/comment.ts'
import { type Call, defineRoutes, forClients, withMessage } from '../call.ts'
import { colleaguesOf } from '../organisation/colleagues.ts'
import { users } from '../people/accounts.ts'
import { type Comment, comments, threadOf } from '../people/comments.ts'
import { readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { pageOfList, queryPage } from '../storage/paging.ts'
import { now } from '../time.ts'

const MAX_LENGTH = 3000

const threadKeyIn = ({ data }: Call) => ({ linktype: readInteger(data.linktype), linkid: readInteger(data.linkid) })

function toRow({ id, content, created_at, user_id }: Comment) {
  const { real_name = '', img_path = '' } = users.get(user_id) ?? {}
  return { id, content, created_at: created_at.slice(0, 16), add_uid_info: { real_name, img_path } }
}

export default defineRoutes(comment, {
  list: forClients((call) => {
    const threadKey = threadKeyIn(call)
    if (threadOf(call, threadKey.linktype, threadKey.linkid).hidden) return pageOfList([], call.data)
    const where = { text: 'linktype = ? AND linkid = ?', values: [threadKey.linktype, threadKey.linkid], order: 'id DESC' }
    return queryPage(comments, where, call.data, toRow, 100)
  }),
  post(call) {
    const { content = '', atuids } = call.data
    const threadKey = threadKeyIn(call)
    const thread = threadOf(call, threadKey.linktype, threadKey.linkid)
    if (!thread.add) refuse('无权限操作！')
    if (!content.trim()) refuse('评论内容不可为空')
    if (content.length > MAX_LENGTH) refuse(`评论内容不能超过${MAX_LENGTH}个字`)
    const { id } = comments.insert({ ...threadKey, content, user_id: call.user.id, created_at: now() })
    const mentionedIds = readIds(atuids).filter((uid) => uid !== call.user.id)
    const notifiedIds = thread.mention(mentionedIds).map((user) => user.id)
    const unnotified = colleaguesOf(call.org).filter((user) => mentionedIds.includes(user.id) && !notifiedIds.includes(user.id))
    const names = unnotified.map(({ real_name }) => real_name).join('、')
    return withMessage(names ? `评论成功，${names}无权查看，未收到提醒` : '评论成功', { id })
  },
  delete(call) {
    const comment = comments.get(call.id) ?? refuse('评论不存在')
    const thread = threadOf(call, comment.linktype, comment.linkid)
    if (comment.user_id !== call.user.id && !thread.del) refuse('无权限操作！')
    comments.remove({ id: comment.id })
    return withMessage('删除成功')
  },
})
