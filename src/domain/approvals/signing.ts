import { tools_verify } from '../../utils/verify.ts'

/** A file that goes with a request, with the state of its electronic signing. */
export interface SignedFile {
  id: number
  file_name: string
  ext: string
  save_path: string
  /** 1 a contract, 2 a letter of the firm, else something else. */
  type: number
  /** 1 to be signed electronically. */
  qy_type: number
  qy_type_text: string
  /** "DRAFT" ready, "DRAFT_FAIL" could not be prepared, "SIGNING", "COMPLETE". */
  qy_status: string
  qy_status_text: string
  /** 1: the user may start the signing. */
  may_sign: 0 | 1
  /** Why it could not be prepared. */
  msg: string
  contract_id: number | string
  esr_arr: Signer[]
}
export interface Signer {
  sig_id: number
  name: string
  /** "SIGNING" while the signature is awaited. */
  status: string
  status_text: string
  /** The firm itself. */
  is_firmself: 0 | 1
}

/** The server sends the signers as a list or as an object: this always makes a list of them. */
export const withSignerList = <F extends Omit<SignedFile, 'esr_arr'> & { esr_arr?: Signer[] | Record<string, Signer> | null }>(
  file: F,
) => ({
  ...file,
  esr_arr: Object.values(file.esr_arr ?? {}),
})

/** A person or a unit that can sign a file. */
export interface Signatory {
  /** 1 a unit, 2 a person. */
  type: 1 | 2
  name: string
  /** 1 by mobile phone, 2 by e-mail. */
  contact_type: 1 | 2
  /** The person who handles the signing for a unit. */
  recipient_name: string
  contact: string
}

/** What is wrong with a signatory, if anything. */
export function validateSignatory({ name, contact_type, contact }: Signatory): string | undefined {
  if (!name) return '签约方名称不可为空'
  if (Number(contact_type) === 2) {
    if (!contact) return '邮箱格式不可为'
    return tools_verify.checkStr(contact, 'email') ? undefined : '邮箱格式不正确'
  }
  if (!contact) return '手机号不可为空'
  return tools_verify.checkStr(contact, 'phone') ? undefined : '手机号格式不正确'
}
