import { get, group } from '../table'

/** The directory of detention centres. */
export const address = group({
  detention: get('detention'),
})
