import { defineGroup, get } from '../table.ts'

/** The directory of detention centres. */
export const address = defineGroup({
  detention: get('detention'),
})
