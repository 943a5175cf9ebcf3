import { signingModes } from '../../src/domain/approvals/attachmentChoices.ts'
import { type Signatory as Person, type SignedFile, type Signer, validateSignatory } from '../../src/domain/approvals/signing.ts'
import { type Call, withMessage } from '../call.ts'
import { accessTo } from '../files/access.ts'
import { type FileType, files, onFileRemoval, type StoredFile } from '../files/files.ts'
import { colleaguesOf } from '../organisation/colleagues.ts'
import { mainOrgOf, type Org, orgs } from '../organisation/orgs.ts'
import { rolesIn } from '../organisation/rights.ts'
import type { User } from '../people/accounts.ts'
import { sendLetterTo } from '../people/letters.ts'
import { limitTries } from '../people/tries.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { defineTable } from '../storage/db.ts'
import { queryPage } from '../storage/paging.ts'
import { randomName } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { type Attachment, attachments, ELECTRONIC } from './attachments.ts'
import { canEditRequest, canReadRequest, type Request, requestWithFiles } from './requests.ts'

/** A party that can sign an organisation's files: another party, or the organisation itself (`is_self`). */
interface Signatory extends Person {
  id: number
  org_id: number
  is_self: 0 | 1
}
export const signatories = defineTable<Signatory>(
  'signatories',
  {
    org_id: 'integer',
    type: 'integer',
    name: 'text',
    contact_type: 'integer',
    recipient_name: 'text',
    contact: 'text',
    is_self: 'integer',
  },
  ['org_id, type'],
)

interface Signature {
  id: number
  file_id: number
  sig_id: number
  /** "DRAFT", "SIGNING" while it is awaited, "COMPLETE". */
  status: 'DRAFT' | 'SIGNING' | 'COMPLETE'
  /** The signatory's name when the signing began. */
  name: string
  /** Secret part of the address of the signing page. */
  key: string
  signed_at: string
}
export const signatures = defineTable<Signature>(
  'signatures',
  { file_id: 'integer', sig_id: 'integer', status: 'text', name: 'text', key: 'text', signed_at: 'text' },
  ['file_id', 'sig_id', 'unique key'],
)
onFileRemoval(({ id: file_id }) => {
  attachments.remove({ file_id })
  signatures.remove({ file_id })
})

const stateTexts: Record<string, string> = { DRAFT: '待发起', DRAFT_FAIL: '准备失败', SIGNING: '签署中', COMPLETE: '已完成' }
const signerTexts = { DRAFT: '未发起', SIGNING: '待签署', COMPLETE: '已签署' }

/** The organisation's own signatory, created on first use. */
export function ownSignatory(org: Org): Signatory {
  const { id: org_id, name } = mainOrgOf(org)
  const signatory = signatories.find({ org_id, is_self: 1 })
  if (signatory?.name === name) return signatory
  if (signatory) signatories.update(signatory.id, { name })
  else {
    const founder = colleaguesOf(org).find(({ role }) => rolesIn(role).includes('owner'))
    const { real_name: recipient_name = '', mobile: contact = '' } = founder ?? {}
    signatories.insert({ type: 1, contact_type: 1, recipient_name, contact, name, org_id, is_self: 1 })
  }
  return signatories.find({ org_id, is_self: 1 })!
}

/** Prepares the signatures of a file, or stores in `msg` why that is not possible. */
export function prepareSignatures({ id, file_id, type, sig_ids }: Attachment, org: Org) {
  const { id: org_id } = mainOrgOf(org)
  // Files other than contracts are signed by the organisation alone.
  const signatoryIds = type === 1 ? sig_ids : [ownSignatory(org).id]
  const signers = signatoryIds.flatMap((sig_id) => signatories.find({ id: sig_id, org_id }) ?? [])
  signatures.remove({ file_id })
  for (const { id: sig_id } of signers) signatures.insert({ file_id, sig_id, status: 'DRAFT', name: '', key: randomName(), signed_at: '' })
  const incompleteSigner = signers.find((signer) => Number(signer.type) === 1 && !signer.recipient_name)
  const msg = incompleteSigner ? `签约方“${incompleteSigner.name}”缺少经办人` : signers.length ? '' : '没有签约方'
  attachments.update(id, { qy_status: msg ? 'DRAFT_FAIL' : 'DRAFT', msg })
}

/** Starts the signing. Other parties get the address of their page by e-mail or SMS, the organisation opens its page from the app. */
function startSigning({ id: attachmentId, file_id }: Attachment, { site, user }: Call) {
  attachments.update(attachmentId, { qy_status: 'SIGNING' })
  for (const { id, sig_id, key } of signatures.all({ file_id })) {
    const { name, contact, is_self } = signatories.get(sig_id)!
    signatures.update(id, { status: 'SIGNING', name })
    if (is_self) continue
    limitTries('signingInvitation', user.id)
    // No names: anybody can found a firm, and would have a text of their own sent to strangers.
    sendLetterTo(contact, `您有一份文件待签署：${site}sign/${key}`)
  }
}

const canManageSigning = (request: Request, user: User) =>
  canEditRequest(request, user) || (request.add_uid === user.id && canReadRequest(request, user))

/** A file that is signed electronically, with the request to which it belongs. */
function fileToSign({ user }: Pick<Call, 'user'>, file_id: string | number) {
  const file = files.get(file_id)
  const attachment = attachments.find({ file_id: Number(file_id) })
  const request = file?.file_type === 'firmfile' && !file.is_tem_file ? requestWithFiles(file) : undefined
  if (!file || attachment?.qy_type !== ELECTRONIC || !request || !canReadRequest(request, user)) refuse('文件不存在或无权限操作')
  return { file, attachment, request }
}

const PASSED = 2
function requestSigning(call: Call) {
  const { attachment, request } = fileToSign(call, call.data.firmfile_id!)
  if (!canManageSigning(request, call.user)) refuse('无权限操作！')
  if (attachment.qy_status === 'DRAFT_FAIL') prepareSignatures(attachment, orgs.get(request.org_id)!)
  else if (attachment.qy_status !== 'DRAFT') refuse('该文件已发起签署')
  else if (request.status !== PASSED) refuse('申请通过后才能发起签署')
  const prepared = attachments.get(attachment.id)!
  if (prepared.qy_status === 'DRAFT' && request.status === PASSED) startSigning(prepared, call)
}

function toSigner({ sig_id, status, name }: Signature): Signer {
  const signatory = signatories.get(sig_id)!
  return { sig_id, name: name || signatory.name, status, status_text: signerTexts[status], is_firmself: signatory.is_self }
}
export const signersOf = (file_id: number) => signatures.all({ file_id }).map(toSigner)

/** A file of a request, with how far its signing has come. */
function toSignedFile(file: StoredFile): Omit<SignedFile, 'may_sign'> {
  const { type = 0, qy_type = 3, qy_status = '', msg = '' } = attachments.find({ file_id: file.id }) ?? {}
  const isSigned = qy_type === ELECTRONIC
  return {
    ...file,
    type,
    qy_type,
    qy_status,
    msg,
    contract_id: isSigned ? file.id : 0,
    qy_type_text: signingModes(type).find(({ value }) => value === qy_type)?.text ?? '',
    qy_status_text: isSigned ? (stateTexts[qy_status] ?? '') : '无需电子签署',
    esr_arr: isSigned ? signersOf(file.id) : [],
  }
}

function listFiles({ data, user }: Call) {
  const place = { file_type: 'firmfile' as FileType, linktype: readInteger(data.linktype), linkid: readInteger(data.linkid) }
  if (!accessTo({ ...place, org_id: 0, user_id: 0, is_tem_file: 0 }, user)) refuse('申请不存在或无权限查看')
  const text = 'file_type = ? AND linktype = ? AND linkid = ? AND is_tem_file = 0'
  const request = requestWithFiles(place)
  const may_sign = Number(Boolean(request && canManageSigning(request, user)))
  return queryPage(files, { text, values: Object.values(place), order: 'id' }, data, (file) => ({ ...toSignedFile(file), may_sign }))
}

function readSignatory({ type, name = '', contact_type, recipient_name = '', contact = '' }: Record<string, string>): Person {
  const side = (value: string | undefined) => (value === '2' ? 2 : 1)
  const signatory: Person = {
    type: side(type),
    contact_type: side(contact_type),
    name: name.trim(),
    contact: contact.trim(),
    recipient_name,
  }
  const wrong = validateSignatory(signatory)
  return wrong ? refuse(wrong) : signatory
}

/** A signatory that the user may correct. `ownSignatures` are its signatures under files that the user may have signed. */
function editableSignatory({ user, id }: Call) {
  const signatory = signatories.get(id)
  const allSignatures = signatures.all({ sig_id: Number(id) })
  const ownSignatures = allSignatures.filter(({ file_id }) => {
    const request = requestWithFiles(files.get(file_id)!)
    return request && canManageSigning(request, user)
  })
  if (!signatory || !ownSignatures.length) refuse('签约方不存在或无权限操作')
  return { signatory, ownSignatures, isShared: ownSignatures.length < allSignatures.length }
}

/** A signatory that also stands under files of others is copied, not changed: their signing address must not go to a new contact. */
function correctSignatory(call: Call) {
  const { signatory, ownSignatures, isShared } = editableSignatory(call)
  const person = readSignatory(call.data)
  if (!isShared || signatory.is_self) return signatories.update(signatory.id, person)
  const { id: sig_id } = signatories.insert({ ...person, org_id: signatory.org_id, is_self: 0 })
  for (const { id, file_id } of ownSignatures) {
    signatures.update(id, { sig_id })
    const { id: attachmentId, sig_ids } = attachments.find({ file_id })!
    attachments.update(attachmentId, { sig_ids: sig_ids.map((it) => (it === signatory.id ? sig_id : it)) })
  }
}

export const signingHandlers = {
  listFiles,
  begin(call: Call) {
    requestSigning(call)
    return withMessage('')
  },
  look: (call: Call) => editableSignatory(call).signatory,
  correct: correctSignatory,
  /** Anybody with the address can sign, so only users with `canManageSigning` get it. Once the file is signed, all readers do. */
  address(call: Call) {
    const { file, request } = fileToSign(call, call.data.contract_id!)
    const signature = signatures.find({ file_id: file.id, sig_id: readInteger(call.data.sig_id) })
    if (!signature || signature.status === 'DRAFT') refuse('该文件尚未发起签署')
    if (signature.status === 'SIGNING' && !canManageSigning(request, call.user)) refuse('无权限操作！')
    return `${call.site}sign/${signature.key}`
  },

  own: ({ org }: Call) => ({ sig_id: ownSignatory(org).id }),
  list({ data, org }: Call) {
    ownSignatory(org)
    const values = [mainOrgOf(org).id, data.type === '2' ? 2 : 1]
    return queryPage(signatories, { text: 'org_id = ? AND type = ?', values, order: 'is_self DESC, id DESC' }, data, (it) => it, 500)
  },
  add: ({ data, org }: Call) => signatories.insert({ ...readSignatory(data), org_id: mainOrgOf(org).id, is_self: 0 }),
}

/** The signature and the file behind the key of a signing page; undefined before the signing has started. */
export function signatureWith(key: string) {
  const signature = signatures.find({ key })
  const file = signature && files.get(signature.file_id)
  return signature && signature.status !== 'DRAFT' && file ? { signature, file } : undefined
}
/** Signs the file for the signatory with this key. The last signature completes the file. */
export function signWith(key: string) {
  const { signature, file } = signatureWith(key) ?? refuse('签署链接无效')
  if (signature.status === 'COMPLETE') return
  signatures.update(signature.id, { status: 'COMPLETE', signed_at: now() })
  const isComplete = signatures.all({ file_id: file.id }).every(({ status }) => status === 'COMPLETE')
  if (isComplete) attachments.update(attachments.find({ file_id: file.id })!.id, { qy_status: 'COMPLETE' })
}
