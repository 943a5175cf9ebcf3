import { guide } from '../../src/api/groups/guide.ts'
import { matterKinds } from '../../src/domain/matters/matters.ts'
import { defineRoutes, withMessage } from '../call.ts'
import { addExampleMatter } from '../demo/example.ts'
import { refuse } from '../refusal.ts'

export default defineRoutes(guide, {
  guideRecord({ data, user, org, rights }) {
    const type = Number(data.action)
    if (type !== 1 && type !== 2 && type !== 3) refuse('列表类型有误')
    rights.need(`add${matterKinds[type].rightNoun}`)
    addExampleMatter(type, user, org)
    return withMessage('已生成演示数据')
  },
})
