import { lawfile } from '../../src/api/groups/lawfile.ts'
import { signingHandlers } from '../approvals/signing.ts'
import { answers } from '../call.ts'
import { fileActions } from '../files/library.ts'

const { rename, remove, address } = fileActions('casefile')

export default answers(lawfile, {
  lawfileChange: rename,
  lawfileDelete: remove,
  firmfile: address,
  firmfileList: signingHandlers.listFiles,
  elecsignfile: signingHandlers.begin,
  elecsignatory: signingHandlers.look,
  putElecsignatory: signingHandlers.correct,
  getSignPageUrl: signingHandlers.address,
})
