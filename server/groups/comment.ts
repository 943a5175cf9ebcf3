import { comment } from '../../src/api/groups/comment.ts'
import { type Call, defineRoutes, forClients, withMessage } from '../call.ts'
import { colleaguesOf } from '../organisation/colleagues.ts'
import { users } from '../people/accounts.ts'
import { type Comment, comments, threadOf } from '../people/comments.ts'
import { readIds, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { pageOfList, queryPage } from '../storage/paging.ts'
import { now } from '../time.ts'

const LONGEST = 3000

const placeIn = ({ data }: Call) => ({ linktype: readInteger(data.linktype), linkid: readInteger(data.linkid) })

function shown({ id, content, created_at, user_id }: Comment) {
  const { real_name = '', img_path = '' } = users.get(user_id) ?? {}
  return { id, content, created_at: created_at.slice(0, 16), add_uid_info: { real_name, img_path } }
}

export default defineRoutes(comment, {
  list: forClients((call) => {
    const place = placeIn(call)
    if (threadOf(call, place.linktype, place.linkid).hidden) return pageOfList([], call.data)
    const where = { text: 'linktype = ? AND linkid = ?', values: [place.linktype, place.linkid], order: 'id DESC' }
    return queryPage(comments, where, call.data, shown, 100)
  }),
  post(call) {
    const { content = '', atuids } = call.data
    const place = placeIn(call)
    const thread = threadOf(call, place.linktype, place.linkid)
    if (!thread.add) refuse('无权限操作！')
    if (!content.trim()) refuse('评论内容不可为空')
    if (content.length > LONGEST) refuse(`评论内容不能超过${LONGEST}个字`)
    const { id } = comments.insert({ ...place, content, user_id: call.user.id, created_at: now() })
    const mentioned = readIds(atuids).filter((uid) => uid !== call.user.id)
    const informed = thread.mention(mentioned).map((user) => user.id)
    const missed = colleaguesOf(call.org).filter((user) => mentioned.includes(user.id) && !informed.includes(user.id))
    const names = missed.map(({ real_name }) => real_name).join('、')
    return withMessage(names ? `评论成功，${names}无权查看，未收到提醒` : '评论成功', { id })
  },
  delete(call) {
    const found = comments.get(call.id) ?? refuse('评论不存在')
    const thread = threadOf(call, found.linktype, found.linkid)
    if (found.user_id !== call.user.id && !thread.del) refuse('无权限操作！')
    comments.remove({ id: found.id })
    return withMessage('删除成功')
  },
})
