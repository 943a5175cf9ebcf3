import { record } from '../../src/api/groups/record.ts'
import { answers, refuse } from '../call.ts'
import { markItem } from '../schedule/schedule.ts'

export default answers(record, {
  save: {
    update({ data, id, user }) {
      if (data.hstatus === undefined || data.title !== undefined) refuse('功能建设中')
      markItem(id, user, data)
    },
  },
})
