import { lawfile } from '../../src/api/groups/lawfile.ts'
import { finishRequestChange } from '../approvals/engine.ts'
import { requestWithFiles } from '../approvals/requests.ts'
import { signingHandlers } from '../approvals/signing.ts'
import { defineRoutes } from '../call.ts'
import { files } from '../files/files.ts'
import { fileActions } from '../files/library.ts'

const { rename, remove, address } = fileActions('casefile')

export default defineRoutes(lawfile, {
  lawfileChange: rename,
  lawfileDelete(call) {
    const file = files.get(call.id)
    const request = file?.file_type === 'firmfile' && !file.is_tem_file ? requestWithFiles(file) : undefined
    const answer = remove(call)
    if (request?.status === 1) finishRequestChange(call, request)
    return answer
  },
  firmfile: address,
  firmfileList: signingHandlers.listFiles,
  elecsignfile: signingHandlers.begin,
  elecsignatory: signingHandlers.look,
  putElecsignatory: signingHandlers.correct,
  getSignPageUrl: signingHandlers.address,
})
