import { matterKinds } from '../../../src/domain/matters/matters.ts'
import { type Call, told } from '../../call.ts'
import { list } from '../../readers.ts'
import { matterOf, removeMatter } from '../access/door.ts'
import { logged } from '../log/log.ts'

export const removal = (type: 2 | 3) => (call: Call) => {
  for (const code of list(call.data.codes)) {
    const found = matterOf(call, type, code)
    found.rights.need(type === 2 ? 'delProject' : 'delClient')
    logged(call, found, `删除了${matterKinds[type].word}`)
    removeMatter(found)
  }
  return told('删除成功')
}
