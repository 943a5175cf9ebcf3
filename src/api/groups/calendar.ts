import { get, group } from '../table.ts'

/** Schedule items of a period, and their search. */
export const calendar = group({
  list: get('calendar'),
  search: get('calendar/search'),
})
