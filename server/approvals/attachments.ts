import { requestKinds } from '../../src/domain/approvals/kinds.ts'
import { bindFiles } from '../files/access.ts'
import type { User } from '../people/accounts.ts'
import { readInteger, readList, readRecords } from '../readers.ts'
import { defineTable } from '../storage/db.ts'
import type { Request } from './requests.ts'

/** Details of a file that is attached to a request. */
export interface Attachment {
  id: number
  file_id: number
  /** 1 a contract, 2 a letter of the firm, 0 something else. */
  type: number
  /** 1 to be signed electronically, 2 on paper, 3 not at all. */
  qy_type: number
  /** Who signs. */
  sig_ids: number[]
  /** State of the electronic signing. For "DRAFT_FAIL" the reason is in `msg`. */
  qy_status: '' | 'DRAFT' | 'DRAFT_FAIL' | 'SIGNING' | 'COMPLETE'
  msg: string
}
export const ELECTRONIC = 1
export const attachments = defineTable<Attachment>(
  'attachments',
  { file_id: 'integer', type: 'integer', qy_type: 'integer', sig_ids: 'json', qy_status: 'text', msg: 'text' },
  ['unique file_id'],
)

/** Gives a request the files that its form names. */
export function attachRequestFiles(user: User, { id, kind }: Pick<Request, 'id' | 'kind'>, text: string | undefined): Attachment[] {
  const owner = { file_type: 'firmfile', linktype: requestKinds[kind].fileLinkType, linkid: id } as const
  return readRecords(text).flatMap(({ file_id, type, qy_type, sig_ids }) => {
    const [file] = bindFiles(user, file_id, owner)
    if (!file || attachments.find({ file_id: file.id })) return []
    const details = {
      type: readInteger(type, { to: 2 }),
      qy_type: readInteger(qy_type, { to: 3, otherwise: 3 }),
      sig_ids: readList(sig_ids).map(Number),
    }
    return [attachments.insert({ file_id: file.id, qy_status: '', msg: '', ...details })]
  })
}
