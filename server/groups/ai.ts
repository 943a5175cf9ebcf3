import { ai } from '../../src/api/groups/ai.ts'
import { ask } from '../assistant/chat.ts'
import { chatEntries, conversationOf, conversations, rate, shownEntry } from '../assistant/conversations.ts'
import { tips } from '../assistant/tips.ts'
import { answers, Later } from '../call.ts'
import { fileOf } from '../files/access.ts'
import { textOf } from '../files/documents.ts'
import { isScan, textOfScan } from '../files/scans.ts'
import { fillForm } from '../matters/reading/formFill.ts'
import { createToken, scopes } from '../people/accessTokens.ts'
import { list, records } from '../readers.ts'
import { refuse } from '../refusal.ts'

export default answers(ai, {
  aiChatMap: (call) => ({ tipsList: tips(call) }),
  getAiChat: (call) => (call.data.session_id ? chatEntries.all({ session_id: conversationOf(call) }).map(shownEntry) : conversations(call)),
  saveAiChat_2: (call) => shownEntry(ask(call)),
  putAiChat: rate,
  patScopes: () => scopes,
  patCreate: createToken,
  getFileContent(call) {
    const file = fileOf(call, 'see', call.data.file_id ?? '')
    return isScan(file) ? new Later(() => textOfScan(file, call.user.id)) : (textOf(file)?.trim() ?? '')
  },
  getFormDataFromAi({ data }) {
    const schema = records(data.formFieldsData).map(({ name = '', fields }) => ({
      name,
      fields: records(fields).map(({ key = '', type = '', description = '', enum: choices }) => ({
        key,
        type,
        description,
        enum: list(choices),
      })),
    }))
    const processes = records(data.process_list).map(({ id = '', name = '' }) => ({ id, name }))
    const files = records(data.file_fields).map(({ process_id = '', field_key = '' }) => ({ process_id, field_key }))
    const found = fillForm(data.content ?? '', schema, processes, files)
    return Object.keys(found).length ? found : refuse('文件中没有找到可填写的信息')
  },
})
