import { defineGroup, get } from '../table.ts'

/** Schedule items of a period, and their search. */
export const calendar = defineGroup({
  list: get('calendar'),
  search: get('calendar/search'),
})
