import { address } from '../../src/api/groups/address.ts'
import { answers, open } from '../call.ts'
import { detentionCentres } from '../demo/detentionCentres.ts'
import { isDemo } from '../demo/isDemo.ts'

const known = isDemo ? detentionCentres : []

export default answers(address, {
  detention: open(({ data }) => {
    const keyword = (data.keyword ?? '').trim()
    return known.filter(({ name, province_name, city_name, detail_address }) =>
      [name, province_name, city_name, detail_address].some((text) => text.includes(keyword)),
    )
  }),
})
