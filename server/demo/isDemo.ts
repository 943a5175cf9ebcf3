/** The demonstration shows codes, takes orders from tests and vouches for accounts of its own; `DEMO=off` ends that. */
export const isDemo = process.env.DEMO !== 'off'
