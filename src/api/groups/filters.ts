import { defineGroup, get } from '../table.ts'

/** The saved views of the matter lists. */
export const filters = defineGroup({
  getFilters: get('filters'),
})
