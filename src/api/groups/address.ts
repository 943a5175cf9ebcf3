import { get, group } from '../table.ts'

/** The directory of detention centres. */
export const address = group({
  detention: get('detention'),
})
