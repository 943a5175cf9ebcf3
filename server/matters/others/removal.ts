import { matterKinds } from '../../../src/domain/matters/matters.ts'
import { type Call, withMessage } from '../../call.ts'
import { readList } from '../../readers.ts'
import { matterOf, removeMatter } from '../access/door.ts'
import { logMatterActivity } from '../log/log.ts'

export const removalHandler = (type: 2 | 3) => (call: Call) => {
  for (const code of readList(call.data.codes)) {
    const opened = matterOf(call, type, code)
    opened.rights.need(type === 2 ? 'delProject' : 'delClient')
    logMatterActivity(call, opened, `删除了${matterKinds[type].word}`)
    removeMatter(opened)
  }
  return withMessage('删除成功')
}
