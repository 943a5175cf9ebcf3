import { lawprivyc } from '../../src/api/groups/lawprivyc.ts'
import { filedPartyHandlers } from '../approvals/filedParties.ts'
import { defineRoutes } from '../call.ts'

export default defineRoutes(lawprivyc, filedPartyHandlers)
