import { stagetpl } from '../../src/api/groups/stagetpl.ts'
import { answers, told } from '../call.ts'
import { matterOf } from '../matters/door.ts'
import { mayStage } from '../matters/handling/stages.ts'
import { addTemplate, applyTemplate, changeTemplate, removeTemplate, templateOf, templatesFor } from '../matters/handling/stageTemplates.ts'

export default answers(stagetpl, {
  // The names come joined by commas: one within a name is written the Chinese way.
  list: (call) =>
    templatesFor(call).map(({ stages, ...template }) => ({ ...template, stages: stages.map((name) => name.replaceAll(',', '，')).join() })),
  edit(call) {
    const { stages, ...template } = templateOf(call, call.id)
    return { ...template, stages: JSON.stringify(stages.map((name, at) => ({ name, index: at + 1 }))) }
  },
  save: {
    /** With a matter it is applied there at once. */
    create(call) {
      const template = addTemplate(call)
      if (call.data.cid) applyTemplate(call, mayStage(matterOf(call)), template)
      return told('保存成功', { id: template.id })
    },
    update(call) {
      changeTemplate(call)
      return told('保存成功')
    },
  },
  deleted(call) {
    removeTemplate(call)
    return told('删除成功')
  },
})
