import { stage } from '../../src/api/groups/stage.ts'
import { answers, clients, refuse } from '../call.ts'
import { matterOf, type Opened } from '../matters/door.ts'
import { setCurrent, stageOf, stages } from '../matters/handling/stages.ts'
import { logged } from '../matters/log.ts'

/** Who may add stages may change them too. */
function needRight({ type, rights }: Opened) {
  if (type === 3) refuse('客户没有阶段')
  rights.need(type === 1 ? 'addCaseStage' : 'addProjectStage')
}

export default answers(stage, {
  list: clients((call) => {
    const { type, matter } = matterOf(call)
    return stages.all({ type, cid: matter.id })
  }),
  save: {
    create(call) {
      const opened = matterOf(call)
      needRight(opened)
      const name = call.data.name?.trim() || refuse('阶段名称为必填项')
      const { id } = stages.insert({ type: opened.type, cid: opened.matter.id, name, active: 0 })
      logged(call, opened, '添加了阶段', name)
      return { id }
    },
    update(call) {
      const opened = stageOf(call)
      needRight(opened)
      const active = call.data.active === '1'
      setCurrent(opened.record, active)
      logged(call, opened, active ? '设置了当前阶段' : '取消了当前阶段', opened.record.name)
    },
  },
})
