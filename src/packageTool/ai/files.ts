import { reactive } from 'vue'
import { api, quietly } from '@/api'
import type { StoredFile } from '@/files'

/** A file whose text goes with the next question. */
export interface AttachedFile extends Pick<StoredFile, 'file_id' | 'file_name' | 'ext'> {
  file_content: string
  state: 'reading' | 'read' | 'unreadable'
}

/** Reads the text of a stored file. */
export function toAttachedFile({ file_id, file_name, ext }: StoredFile): AttachedFile {
  const file = reactive<AttachedFile>({ file_id, file_name, ext, file_content: '', state: 'reading' })
  const request = quietly(() => api.ai.getFileContent<string>({ file_id })).catch(() => undefined)
  void request.then((answer) => {
    if (answer?.code === 0) file.file_content = answer.data
    file.state = file.file_content ? 'read' : 'unreadable'
  })
  return file
}
