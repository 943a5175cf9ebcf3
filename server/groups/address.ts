import { address } from '../../src/api/groups/address.ts'
import { defineRoutes, forEveryone } from '../call.ts'
import { detentionCentres } from '../demo/detentionCentres.ts'
import { isDemo } from '../demo/isDemo.ts'

const centres = isDemo ? detentionCentres : []

export default defineRoutes(address, {
  detention: forEveryone(({ data }) => {
    const keyword = (data.keyword ?? '').trim()
    return centres.filter(({ name, province_name, city_name, detail_address }) =>
      [name, province_name, city_name, detail_address].some((text) => text.includes(keyword)),
    )
  }),
})
