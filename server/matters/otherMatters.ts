import { type AnyHandler, refuse, told } from '../call.ts'
import { list } from '../readers.ts'
import { matterOf, removeMatter } from './door.ts'
import { logged } from './log.ts'
import { keepDegree, touch } from './matterForms.ts'
import { type MatterType, matterTables } from './matters.ts'

const kinds = {
  2: { name: 'pr_name', right: 'Project', word: '项目' },
  3: { name: 'name', right: 'Client', word: '客户' },
} as const

/** What the lists do with one project or client: flag it, rename it, delete it. */
export function cardActions(type: 2 | 3): { update: AnyHandler; remove: AnyHandler } {
  const { name, right, word } = kinds[type]
  const table = matterTables[type] as (typeof matterTables)[MatterType]
  return {
    update(call) {
      const opened = matterOf(call, type, call.id)
      const { matter, rights } = opened
      if (call.data.degree !== undefined) return keepDegree(call, opened)
      const title = call.data[name]
      if (title === undefined || Object.keys(call.data).length > 1) refuse('功能建设中')
      rights.need(`edit${right}`)
      if (!title.trim()) refuse(`${word}名称不能为空`)
      table.update(matter.id, { [name]: title })
      touch(type, matter.id)
      logged(call, opened, `修改了${word}名称`, title)
      return told('修改成功')
    },
    remove(call) {
      for (const code of list(call.data.codes)) {
        const found = matterOf(call, type, code)
        found.rights.need(`del${right}`)
        removeMatter(found)
      }
      return told('删除成功')
    },
  }
}
