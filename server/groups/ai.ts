import { ai } from '../../src/api/groups/ai.ts'
import { answers, refuse } from '../call.ts'
import { textOf } from '../files/documents.ts'
import { files } from '../files/files.ts'
import { mayRead } from '../files/library.ts'
import { fillForm } from '../matters/formFill.ts'

const list = (text: string | undefined) => JSON.parse(text || '[]')

export default answers(ai, {
  getFileContent({ data, user }) {
    const file = files.get(data.file_id ?? '')
    if (!file || !mayRead(file, user)) refuse('文件不存在')
    return textOf(file)?.trim() || refuse('未识别到文件内容')
  },
  getFormDataFromAi: ({ data }) => fillForm(data.content ?? '', list(data.formFieldsData), list(data.process_list), list(data.file_fields)),
})
