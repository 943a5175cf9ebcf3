import { lawprivyc } from '../../src/api/groups/lawprivyc.ts'
import { filedPartyHandlers } from '../approvals/filedParties.ts'
import { answers } from '../call.ts'

export default answers(lawprivyc, filedPartyHandlers)
