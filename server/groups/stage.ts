import { stage } from '../../src/api/groups/stage.ts'
import { defineRoutes, forClients, withMessage } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { needStageRight, readStageName, setCurrentStage, stageOf, stages } from '../matters/handling/stages.ts'
import { applyTemplate, templateOf } from '../matters/handling/stageTemplates.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { isOn } from '../readers.ts'
import { removeItemsOfStage } from '../schedule/changes.ts'

export default defineRoutes(stage, {
  list: forClients((call) => {
    const { type, matter } = matterOf(call)
    return stages.all({ type, cid: matter.id })
  }),
  save: {
    create(call) {
      const opened = needStageRight(matterOf(call))
      const name = readStageName(call.data.name)
      const { id } = stages.insert({ type: opened.type, cid: opened.matter.id, name, active: 0 })
      logMatterActivity(call, opened, '添加了阶段', name)
      return { id }
    },
    update(call) {
      const opened = needStageRight(stageOf(call))
      if (call.data.active === undefined) return
      const active = isOn(call.data.active)
      setCurrentStage(opened.record, active)
      logMatterActivity(call, opened, active ? '设置了当前阶段' : '取消了当前阶段', opened.record.name)
    },
  },
  deleted(call) {
    const opened = needStageRight(stageOf(call))
    const { id, name } = opened.record
    removeItemsOfStage(opened.record, call.user)
    stages.remove({ id })
    logMatterActivity(call, opened, '删除了阶段', name)
  },
  storeStagesBytpl(call) {
    const opened = needStageRight(matterOf(call))
    const template = templateOf({ ...call, org: opened.home }, call.data.tpl_id)
    return withMessage('应用成功', { ids: applyTemplate(call, opened, template) })
  },
})
