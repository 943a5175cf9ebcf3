import { process } from '../../src/api/groups/process.ts'
import { changeStatus } from '../approvals/engine.ts'
import { removalHandler } from '../approvals/forms.ts'
import { defineRoutes, withMessage } from '../call.ts'
import { changeRequestedProcedure, requestedProcedure } from '../matters/court/procedures.ts'

export default defineRoutes(process, {
  firmProcess: requestedProcedure,
  saveProcess(call) {
    if (Object.keys(call.data).join() === 'status') {
      changeStatus(call, 7)
      return withMessage('操作成功')
    }
    changeRequestedProcedure(call)
    return withMessage('保存成功')
  },
  delProcess: removalHandler(7),
})
