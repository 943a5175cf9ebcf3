import { receivables } from '../../src/api/groups/receivables.ts'
import { answers } from '../call.ts'
import { matterReceivables, removeReceivable } from '../money/receivables.ts'

export default answers(receivables, { list: matterReceivables, deleted: removeReceivable })
