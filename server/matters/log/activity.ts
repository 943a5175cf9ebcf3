import { matterKinds } from '../../../src/domain/matters/matters.ts'
import type { Call } from '../../call.ts'
import { type User, users } from '../../people/accounts.ts'
import { comments, registerComments } from '../../people/comments.ts'
import { notify } from '../../people/notices.ts'
import { readInteger } from '../../readers.ts'
import { queryRow, queryRows } from '../../storage/db.ts'
import { pageBounds, toPage } from '../../storage/paging.ts'
import { matterOf, type OpenedMatter, rightsOn } from '../access/door.ts'
import { matterLabel } from '../matters.ts'
import { logEntries } from './log.ts'
import { visibleEntriesInMatter } from './visibleEntries.ts'

function isStaffOf({ type, matter }: OpenedMatter, user: User) {
  const rights = rightsOn(type, matter, user)
  return rights && rights.role !== 'client'
}

for (const type of [1, 2, 3] as const) {
  const { word, rightNoun, comment_type, codeField, nameField } = matterKinds[type]
  registerComments(comment_type, (call, linkid) => {
    const opened = matterOf(call, type, linkid)
    const { user } = call
    return {
      hidden: opened.rights.role === 'client',
      add: opened.rights.may(`add${rightNoun}Comment`),
      del: opened.rights.may(`del${rightNoun}Comment`),
      mention(people) {
        const { name, code } = matterLabel(type, linkid)!
        // Only staff of the matter can read its comments, so nobody else is notified.
        const readers = people.flatMap((uid) => users.get(uid) ?? []).filter((it) => isStaffOf(opened, it))
        for (const { id } of readers)
          notify(id, {
            category: 1,
            type,
            typet_text: word,
            action: `${user.real_name}在评论中提到了您：${name}`,
            data: { id: linkid, [codeField]: code, [nameField]: name, type_text: word, org_id: opened.home.id },
            user_avatar: user.img_path,
          })
        return readers
      },
    }
  })
}

const LOG = 2
const COMMENTS = 3

/** One page of a matter's log and comments, latest first. Clients of the firm get an empty list. */
export function activityOf(call: Call) {
  const { data } = call
  const opened = matterOf(call)
  const { type, matter, rights } = opened
  if (rights.role === 'client') return { ...toPage([], 0, data, 10), total_dongtai: 0, total_comment: 0 }
  const requestedKind = readInteger(data.type)
  const visibleEntries = visibleEntriesInMatter(opened)
  const entryQuery = `SELECT 0 AS comment_id, name, detail, user_id, created_at, id FROM ${logEntries.name} WHERE linktype = ? AND linkid = ? AND ${visibleEntries.text}`
  const commentQuery = `SELECT id AS comment_id, content AS name, '' AS detail, user_id, created_at, id FROM ${comments.name} WHERE linktype = ? AND linkid = ?`
  const queries = [
    { text: entryQuery, values: [type, matter.id, ...visibleEntries.values], without: COMMENTS },
    { text: commentQuery, values: [matterKinds[type].comment_type, matter.id], without: LOG },
  ]
  const [total_dongtai, total_comment] = queries.map(
    ({ text, values }) => queryRow<{ count: number }>(`SELECT count(*) AS count FROM (${text})`, values)!.count,
  ) as [number, number]
  const requestedQueries = queries.filter(({ without }) => without !== requestedKind)
  const { size, offset } = pageBounds(data, 10)
  const rows = queryRows<{ id: number; comment_id: number; name: string; detail: string; real_name: string; created_at: string }>(
    `SELECT a.*, u.real_name FROM (${requestedQueries.map(({ text }) => text).join(' UNION ALL ')}) a JOIN users u ON u.id = a.user_id
     ORDER BY a.created_at DESC, a.comment_id > 0 DESC, a.id DESC LIMIT ? OFFSET ?`,
    [...requestedQueries.flatMap(({ values }) => values), size, offset],
  )
  const entries = rows.map(({ id, comment_id, name, detail, real_name, created_at }) => ({
    id,
    user_name: real_name,
    time: created_at.slice(0, 16),
    comment: comment_id ? { id: comment_id, content: name } : {},
    ...(!comment_id && { action: { name, detail } }),
  }))
  const total = { [LOG]: total_dongtai, [COMMENTS]: total_comment }[requestedKind] ?? total_dongtai + total_comment
  return { ...toPage(entries, total, data, 10), total_dongtai, total_comment }
}
