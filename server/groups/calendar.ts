import { calendar } from '../../src/api/groups/calendar.ts'
import { answers } from '../call.ts'
import { itemsBetween } from '../schedule/schedule.ts'

export default answers(calendar, {
  list({ data, user, org, rights }) {
    const all = data.is_team === 'true' && rights.may('viewOrgData')
    return itemsBetween(data.start_time ?? '', data.end_time ?? '', user, all ? org : undefined)
  },
})
