import { lawprivyc } from '../../src/api/groups/lawprivyc.ts'
import { filedPartyHandlers } from '../approvals/filingForm.ts'
import { answers } from '../call.ts'

export default answers(lawprivyc, filedPartyHandlers)
