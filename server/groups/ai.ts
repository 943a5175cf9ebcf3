import { ai } from '../../src/api/groups/ai.ts'
import { answerQuestion } from '../assistant/chat.ts'
import { chatEntries, conversationOf, conversations, rateAnswer, toEntryRow } from '../assistant/conversations.ts'
import { tips } from '../assistant/tips.ts'
import { DeferredAnswer, defineRoutes } from '../call.ts'
import { fileOf } from '../files/access.ts'
import { textOfDocument } from '../files/documents.ts'
import { isScan, textOfScan } from '../files/scans.ts'
import { fillForm } from '../matters/reading/formFill.ts'
import { createToken, scopes } from '../people/accessTokens.ts'
import { readList, readRecords } from '../readers.ts'
import { refuse } from '../refusal.ts'

export default defineRoutes(ai, {
  aiChatMap: (call) => ({ tipsList: tips(call) }),
  getAiChat: (call) => (call.data.session_id ? chatEntries.all({ session_id: conversationOf(call) }).map(toEntryRow) : conversations(call)),
  saveAiChat_2: answerQuestion,
  putAiChat: rateAnswer,
  patScopes: () => scopes,
  patCreate: createToken,
  getFileContent(call) {
    const file = fileOf(call, 'view', call.data.file_id ?? '')
    return isScan(file) ? new DeferredAnswer(() => textOfScan(file, call.user.id)) : (textOfDocument(file)?.trim() ?? '')
  },
  getFormDataFromAi({ data }) {
    const schema = readRecords(data.formFieldsData).map(({ name = '', fields }) => ({
      name,
      fields: readRecords(fields).map(({ key = '', type = '', description = '', enum: choices }) => ({
        key,
        type,
        description,
        enum: readList(choices),
      })),
    }))
    const processes = readRecords(data.process_list).map(({ id = '', name = '' }) => ({ id, name }))
    const files = readRecords(data.file_fields).map(({ process_id = '', field_key = '' }) => ({ process_id, field_key }))
    const found = fillForm(data.content ?? '', schema, processes, files)
    return Object.keys(found).length ? found : refuse('文件中没有找到可填写的信息')
  },
})
