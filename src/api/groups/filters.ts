import { get, group } from '../table.ts'

/** The saved views of the matter lists. */
export const filters = group({
  getFilters: get('filters'),
})
