import { ai } from '../../src/api/groups/ai.ts'
import { answerQuestion } from '../assistant/chat.ts'
import { completeForm } from '../assistant/completeForm.ts'
import { chatEntries, conversationOf, conversations, rateAnswer, toEntryRow } from '../assistant/conversations.ts'
import { hasModel } from '../assistant/model.ts'
import { tips } from '../assistant/tips.ts'
import { DeferredAnswer, defineRoutes } from '../call.ts'
import { fileOf } from '../files/access.ts'
import { textOfDocument } from '../files/documents.ts'
import { isScan, textOfScan } from '../files/scans.ts'
import { type FieldGroup, fillForm } from '../matters/reading/formFill.ts'
import { createToken, scopes } from '../people/accessTokens.ts'
import { limitTries } from '../people/tries.ts'
import { readList, readRecords } from '../readers.ts'
import { refuse } from '../refusal.ts'

const readFieldGroups = (text: string | undefined): FieldGroup[] =>
  readRecords(text).map(({ name = '', description = '', fields }) => ({
    name,
    description,
    fields: readRecords(fields).map(({ key = '', type = '', description = '', enum: choices }) => ({
      key,
      type,
      description,
      // An empty list would tell the language model that no value fits.
      enum: choices ? readList(choices) : undefined,
    })),
  }))
const needValues = (form: object) => (Object.keys(form).length ? form : refuse('文件中没有找到可填写的信息'))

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
  getFormDataFromAi({ data, user }) {
    const { content = '' } = data
    const groups = readFieldGroups(data.formFieldsData)
    const processes = readRecords(data.process_list).map(({ id = '', name = '' }) => ({ id, name }))
    const files = readRecords(data.file_fields).map(({ process_id = '', field_key = '' }) => ({ process_id, field_key }))
    const form = fillForm(content, groups, processes, files)
    if (!hasModel()) return needValues(form)
    limitTries('modelQuestion', user.id)
    return new DeferredAnswer(async () => needValues(await completeForm(form, content, groups)))
  },
})
