import { distribution } from '../../src/api/groups/distribution.ts'
import { answers } from '../call.ts'
import { removeShare, sharedReceivables } from '../money/shares.ts'

export default answers(distribution, { list: sharedReceivables, deleted: removeShare })
