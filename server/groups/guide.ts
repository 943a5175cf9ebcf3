import { guide } from '../../src/api/groups/guide.ts'
import { answers, refuse, told } from '../call.ts'
import { exampleMatter } from '../demo/example.ts'
import { matterWords } from '../files/access.ts'

export default answers(guide, {
  guideRecord({ data, user, org, rights }) {
    const type = Number(data.action)
    if (type !== 1 && type !== 2 && type !== 3) refuse('列表类型有误')
    rights.need(`add${matterWords[type]}`)
    exampleMatter(type, user, org)
    return told('已生成演示数据')
  },
})
