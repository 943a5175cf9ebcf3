import { type AnyHandler, type Call, refuse, told } from '../call.ts'
import { touch } from './matterForms.ts'
import { type MatterType, matterTables, mayOpen, removeMatter } from './matters.ts'

const kinds = {
  2: { name: 'pr_name', code: 'pr_code', right: 'Project', word: '项目' },
  3: { name: 'name', code: 'code', right: 'Client', word: '客户' },
} as const

/** What the lists do with one project or client: flag it, rename it, delete it. */
export function cardActions(type: 2 | 3): { update: AnyHandler; remove: AnyHandler } {
  const { name, code, right, word } = kinds[type]
  const table = matterTables[type] as (typeof matterTables)[MatterType]
  const opened = ({ user, org, rights }: Call, found: ReturnType<typeof table.get>) => {
    if (!found || !mayOpen(type, found, user, org, rights)) refuse(`${word}不存在或无权限查看`)
    return found
  }
  return {
    update(call) {
      const found = opened(call, table.get(call.id))
      const { degree } = call.data
      const title = call.data[name]
      if (degree !== undefined) {
        table.update(found.id, { degree: Number(degree) })
        return
      }
      if (title === undefined || Object.keys(call.data).length > 1) refuse('功能建设中')
      call.rights.need(`edit${right}`)
      if (!title.trim()) refuse(`${word}名称不能为空`)
      table.update(found.id, { [name]: title })
      touch(type, found.id)
      return told('修改成功')
    },
    remove(call) {
      call.rights.need(`del${right}`)
      for (const wanted of (call.data.codes ?? '').split(',')) removeMatter(type, opened(call, table.find({ [code]: wanted })), call.org)
      return told('删除成功')
    },
  }
}
