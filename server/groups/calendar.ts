import { calendar } from '../../src/api/groups/calendar.ts'
import { defineRoutes } from '../call.ts'
import { isOn, readPeriod } from '../readers.ts'
import { itemsInSpace } from '../schedule/access.ts'
import { toCalendarEntries } from '../schedule/itemViews.ts'
import { occurrencesBetween } from '../schedule/occurrences.ts'
import { searchItems } from '../schedule/search.ts'

export default defineRoutes(calendar, {
  list(call) {
    const { from, to } = readPeriod(call.data.start_time, call.data.end_time)
    return toCalendarEntries(occurrencesBetween(from, to, itemsInSpace(call, isOn(call.data.is_team))))
  },
  search(call) {
    call.rights.need('subCanlendar')
    return searchItems(call)
  },
})
