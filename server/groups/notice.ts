import { notice } from '../../src/api/groups/notice.ts'
import { type Call, defineRoutes, withMessage } from '../call.ts'
import { bindFiles, registerFileAccess } from '../files/access.ts'
import { files, removeFilesOf } from '../files/files.ts'
import { colleaguesOf } from '../organisation/colleagues.ts'
import { mainOrgOf, type Org, orgs } from '../organisation/orgs.ts'
import { rightsIn } from '../organisation/spaces.ts'
import { type User, users } from '../people/accounts.ts'
import { markNoticesAsDeleted, notify } from '../people/notices.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable, likePattern } from '../storage/db.ts'
import { queryPage } from '../storage/paging.ts'
import { now } from '../time.ts'

interface Announcement {
  id: number
  org_id: number
  user_id: number
  title: string
  content: string
  /** 0 draft, 1 published. */
  status: number
  created_at: string
  updated_at: string
}
export const announcements = defineTable<Announcement>(
  'announcements',
  { org_id: 'integer', user_id: 'integer', title: 'text', content: 'text', status: 'integer', created_at: 'text', updated_at: 'text' },
  ['org_id, status'],
)

/** Attachments of announcements are firm files of this kind. */
const NOTICE_FILES = 21

const noticeOrgId = (org: Org) => mainOrgOf(org).id
/** Announcements belong to the whole organisation: the rights there count, not those in a department. */
const canWrite = ({ user, org }: Pick<Call, 'user' | 'org'>) => rightsIn(user, mainOrgOf(org)).manages

/** The user's rights, or undefined if the announcement is closed to them. Drafts are open only to those who may write. */
function rightsFor({ org_id, status }: Announcement, user: User) {
  const rights = rightsIn(user, orgs.get(org_id)!)
  return rights.manages || (status && rights.sees('orgNotice')) ? rights : undefined
}
registerFileAccess('firmfile', NOTICE_FILES, (id, user) => {
  const announcement = announcements.get(id)
  const rights = announcement && rightsFor(announcement, user)
  return rights && { add: rights.manages, edit: rights.manages, del: rights.manages }
})
const authorName = ({ user_id }: Announcement) => users.get(user_id)?.real_name ?? ''

function needEditable(call: Call): Announcement {
  const announcement = announcements.get(call.id)
  if (!announcement || announcement.org_id !== noticeOrgId(call.org)) refuse('公告不存在')
  if (!canWrite(call)) refuse('无权限操作！')
  return announcement
}

function notifyColleagues({ id, title, content, org_id }: Announcement, { org, user }: Call) {
  for (const colleague of colleaguesOf(org)) {
    if (colleague.id === user.id) continue
    notify(colleague.id, {
      category: 4,
      type: 21,
      typet_text: '公告',
      action: `发布了新公告：${title}`,
      data: { notice_id: id, description: content.slice(0, 60), org_id },
      user_avatar: user.img_path,
      add_uid_text: user.real_name,
    })
  }
}

/** Stores title, text and files; a draft that becomes public is made known. */
function saveAnnouncement(call: Call, previous?: Announcement) {
  const { title = previous?.title ?? '', content = previous?.content ?? '', file_tem_ids } = call.data
  const status = readInteger(call.data.status, { to: 1, otherwise: previous?.status ?? 0 })
  // `seen_status` is the status that the form has shown: whoever corrects a draft must not take back what was published meanwhile.
  const { seen_status } = call.data
  if (previous && seen_status && seen_status !== String(previous.status) && status !== previous.status)
    refuse(`该公告${previous.status ? '已发布' : '已撤回'}，请重新打开`)
  if (!title) refuse('公告标题不能为空')
  if (!content) refuse('公告内容不能为空')
  const changes = { title, content, status, updated_at: now() }
  if (previous) announcements.update(previous.id, changes)
  const announcement = previous
    ? announcements.get(previous.id)!
    : announcements.insert({ ...changes, org_id: noticeOrgId(call.org), user_id: call.user.id, created_at: now() })
  bindFiles(call.user, file_tem_ids, { file_type: 'firmfile', linktype: NOTICE_FILES, linkid: announcement.id })
  if (announcement.status && !previous?.status) notifyColleagues(announcement, call)
  return withMessage(announcement.status ? '发布成功' : '保存成功', { id: announcement.id })
}

export default defineRoutes(notice, {
  list({ data, user, org, rights }) {
    if (!rights.sees('orgNotice')) refuse('抱歉，无权限查看')
    const where = {
      // Drafts are seen by those who may write.
      text: `org_id = ? AND (status = 1 OR ?) AND title LIKE ? ESCAPE '\\'`,
      values: [noticeOrgId(org), canWrite({ user, org }), likePattern(data.keyword ?? '')],
      order: 'id DESC',
    }
    const toRow = (it: Announcement) => ({ ...it, description: it.content.slice(0, 80), add_uid_text: authorName(it) })
    return { ...queryPage(announcements, where, data, toRow, 10), may_write: Number(canWrite({ user, org })) }
  },
  save: {
    create(call) {
      if (call.org.type === 1) refuse(call.data.type === '2' ? '请先创建或加入律所' : '请先创建或加入团队')
      if (!canWrite(call)) refuse('无权限操作！')
      return saveAnnouncement(call)
    },
    update: (call) => saveAnnouncement(call, needEditable(call)),
  },
  look({ id, user }) {
    const announcement = announcements.get(id) ?? refuse('公告不存在')
    // A notice of it may be opened while the reader is in another space.
    if (!rightsFor(announcement, user)) refuse('公告不存在')
    return {
      ...announcement,
      type: orgs.get(announcement.org_id)!.type === 2 ? 1 : 2,
      add_uid_text: authorName(announcement),
      updated_at_text: announcement.updated_at.slice(0, 16),
      file_arr: files.all({ file_type: 'firmfile', linktype: NOTICE_FILES, linkid: announcement.id }),
    }
  },
  deleted(call) {
    const { id, title } = needEditable(call)
    removeFilesOf('firmfile', NOTICE_FILES, 'SELECT ?', [id])
    announcements.remove({ id })
    markNoticesAsDeleted('公告', id, title)
    return withMessage('删除成功')
  },
})
