import { stagetpl } from '../../src/api/groups/stagetpl.ts'
import { defineRoutes, withMessage } from '../call.ts'
import { matterOf } from '../matters/access/door.ts'
import { needStageRight } from '../matters/handling/stages.ts'
import {
  applyTemplate,
  changeTemplate,
  createTemplate,
  removeTemplate,
  templateOf,
  templatesFor,
} from '../matters/handling/stageTemplates.ts'

export default defineRoutes(stagetpl, {
  // The names are joined by commas: a comma inside a name becomes "，".
  list: (call) =>
    templatesFor(call.data.cid ? { ...call, org: matterOf(call).home } : call).map(({ stages, ...template }) => ({
      ...template,
      stages: stages.map((name) => name.replaceAll(',', '，')).join(),
    })),
  edit(call) {
    const { stages, ...template } = templateOf(call, call.id)
    return { ...template, stages: JSON.stringify(stages.map((name, at) => ({ name, index: at + 1 }))) }
  },
  save: {
    /** With `cid` the new template is applied to that matter at once. */
    create(call) {
      const template = createTemplate(call)
      if (call.data.cid) applyTemplate(call, needStageRight(matterOf(call)), template)
      return withMessage('保存成功', { id: template.id })
    },
    update(call) {
      changeTemplate(call)
      return withMessage('保存成功')
    },
  },
  deleted(call) {
    removeTemplate(call)
    return withMessage('删除成功')
  },
})
