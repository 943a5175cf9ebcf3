import type { Attachment } from '../files/attachments'

interface NumberedOption {
  value: number
  text: string
}
/** What a file is: a contract, a letter of the firm, or something else. */
export const fileTypes: NumberedOption[] = [
  { value: 1, text: '合同文档' },
  { value: 2, text: '所函' },
  { value: 0, text: '其它附件' },
]
/** Contracts are signed, everything else is sealed: electronically, on paper or not at all. */
export const signingModes = (type: number): NumberedOption[] =>
  ['电子', '线下', '无需'].map((way, at) => ({ value: at + 1, text: way + (type === 1 ? '签约' : '盖章') }))

/** An attachment while the user chooses its type, its signing mode and its signers. */
export interface AttachmentChoice extends Omit<Attachment, 'sig_ids'> {
  signers: { id: number; name: string }[]
}

const ELECTRONIC = 1
const WITHOUT_SIGNING = 3
export const CONTRACT = 1
/** Only these can be signed or sealed electronically. */
export const checkFile = (ext: string) => ['pdf', 'doc', 'docx'].includes(ext.toLowerCase())

export const newChoice = (file: Pick<Attachment, 'file_id' | 'file_name' | 'ext' | 'file_path'>): AttachmentChoice => ({
  ...file,
  type: CONTRACT,
  qy_type: ['pdf', 'doc', 'docx'].includes(file.ext) ? ELECTRONIC : WITHOUT_SIGNING,
  signers: [],
})
export const withFileType = (choice: AttachmentChoice, type: number): AttachmentChoice => ({
  ...choice,
  type,
  qy_type: checkFile(choice.ext) ? ELECTRONIC : WITHOUT_SIGNING,
  signers: [],
})
/** Undefined for electronic signing of a file that `checkFile` refuses. */
export const withSigningMode = (choice: AttachmentChoice, qy_type: number): AttachmentChoice | undefined =>
  qy_type === ELECTRONIC && !checkFile(choice.ext) ? undefined : { ...choice, qy_type, signers: [] }

export const needsSigners = ({ type, qy_type }: Pick<AttachmentChoice, 'type' | 'qy_type'>) => type === CONTRACT && qy_type === ELECTRONIC
/** An electronic seal is the firm's own: the user chooses no signers for it. */
export const needsFirmSeal = (file: Pick<AttachmentChoice, 'type' | 'qy_type'>) => file.qy_type === ELECTRONIC && !needsSigners(file)

/** The attachments as the request's form takes them. `firmSignerId` is the firm's id as a signer. */
export const toAttachments = (choices: AttachmentChoice[], firmSignerId: number | string): Attachment[] =>
  choices.map(({ signers, ...file }) => ({
    ...file,
    sig_ids: needsSigners(file) ? signers.map(({ id }) => id).join() : needsFirmSeal(file) ? String(firmSignerId) : '',
  }))
