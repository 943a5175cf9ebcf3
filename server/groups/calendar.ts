import { calendar } from '../../src/api/groups/calendar.ts'
import { answers } from '../call.ts'
import { period } from '../readers.ts'
import { itemsBetween } from '../schedule/schedule.ts'

export default answers(calendar, {
  list({ data, user, org, rights }) {
    const all = data.is_team === 'true' && rights.may('viewOrgData')
    const { from, to } = period(data.start_time, data.end_time)
    return itemsBetween(from, to, user, all ? org : undefined)
  },
})
