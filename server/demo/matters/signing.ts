import { attachments, ELECTRONIC } from '../../approvals/attachments.ts'
import type { Request } from '../../approvals/requests.ts'
import { ownSignatory, prepareSignatures, signatories, signatures } from '../../approvals/signing.ts'
import { storeFile } from '../../files/files.ts'
import type { Org } from '../../organisation/orgs.ts'
import { randomName } from '../../storage/secrets.ts'
import { now } from '../../time.ts'
import { createDocx } from '../docx.ts'

/** Files of seal requests: a passed one has one in each state of signing. */
export function seedSigning(
  firm: Org,
  { draftRequest, waitingRequest, passedRequest }: Record<'draftRequest' | 'waitingRequest' | 'passedRequest', Request>,
) {
  const unit = { org_id: firm.id, type: 1, contact_type: 1, is_self: 0 } as const
  const buyerSignatory = signatories.insert({ ...unit, name: '杭州禾岸家居有限公司', recipient_name: '顾清', contact: '13900000011' })
  const supplierSignatory = signatories.insert({ ...unit, name: '宁波恒昱新材料有限公司', recipient_name: '', contact: '13900000012' })
  const person = { ...unit, type: 2, name: '林晓峰', recipient_name: '', contact_type: 2, contact: 'client@example.com' } as const
  const clientSignatory = signatories.insert(person)
  const firmSignatory = ownSignatory(firm)

  function addAttachment(
    { id: linkid, add_uid: user_id }: Request,
    file_name: string,
    type: number,
    qy_type: number,
    ...signers: number[]
  ) {
    const place = { file_type: 'firmfile', linktype: 2, linkid, org_id: firm.id, user_id, is_tem_file: 0 } as const
    const text = createDocx(`${file_name}\n一、双方依本文约定的事项办理。\n二、本文自各方签署之日起生效。`)
    const file = storeFile({ ...place, file_name, ext: 'docx', save_path: `firmfile/${randomName()}.docx` }, text)
    const attachment = attachments.insert({ file_id: file.id, type, qy_type, sig_ids: signers, qy_status: '', msg: '' })
    if (qy_type === ELECTRONIC) prepareSignatures(attachment, firm)
    return attachment
  }
  addAttachment(draftRequest, '律师函', 2, ELECTRONIC, firmSignatory.id)
  addAttachment(waitingRequest, '委托代理合同', 1, ELECTRONIC, firmSignatory.id, clientSignatory.id)
  addAttachment(waitingRequest, '授权委托书', 0, 2)
  addAttachment(passedRequest, '顾问服务合同', 1, ELECTRONIC, firmSignatory.id, buyerSignatory.id)
  addAttachment(passedRequest, '保密协议', 1, ELECTRONIC, firmSignatory.id, supplierSignatory.id)
  const partlySigned = addAttachment(passedRequest, '补充协议', 1, ELECTRONIC, firmSignatory.id, buyerSignatory.id)
  const fullySigned = addAttachment(passedRequest, '年度顾问服务报告', 2, ELECTRONIC, firmSignatory.id)
  attachments.update(partlySigned.id, { qy_status: 'SIGNING' })
  attachments.update(fullySigned.id, { qy_status: 'COMPLETE' })
  for (const { file_id } of [partlySigned, fullySigned])
    for (const { id, sig_id } of signatures.all({ file_id })) {
      const { name, is_self } = signatories.get(sig_id)!
      signatures.update(id, { name, ...(is_self ? { status: 'COMPLETE', signed_at: now() } : { status: 'SIGNING' }) })
    }
}
