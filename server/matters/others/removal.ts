import { matterKinds } from '../../../src/domain/matters/matters.ts'
import { type Call, withMessage } from '../../call.ts'
import { readList } from '../../readers.ts'
import { matterOf, removeMatter } from '../access/door.ts'
import { logMatterActivity } from '../log/log.ts'

export const removal = (type: 2 | 3) => (call: Call) => {
  for (const code of readList(call.data.codes)) {
    const found = matterOf(call, type, code)
    found.rights.need(type === 2 ? 'delProject' : 'delClient')
    logMatterActivity(call, found, `删除了${matterKinds[type].word}`)
    removeMatter(found)
  }
  return withMessage('删除成功')
}
