import { address } from '../../src/api/groups/address.ts'
import { defineRoutes, forEveryone } from '../call.ts'
import { findDetentionCentres } from '../places/detentionCentres.ts'

export default defineRoutes(address, {
  detention: forEveryone(({ data }) => findDetentionCentres((data.keyword ?? '').trim())),
})
