import { lawfile } from '../../src/api/groups/lawfile.ts'
import { answers } from '../call.ts'
import { fileActions } from '../files/library.ts'

export default answers(lawfile, { lawfileDelete: fileActions('casefile').remove })
