import { filters } from '../../src/api/groups/filters.ts'
import { defineRoutes } from '../call.ts'
import { viewsOf } from '../matters/matterList.ts'
import { refuse } from '../refusal.ts'

export default defineRoutes(filters, {
  getFilters(call) {
    const type = Number(call.data.type)
    if (type !== 1 && type !== 2 && type !== 3) refuse('列表类型有误')
    return viewsOf(type, call)
  },
})
