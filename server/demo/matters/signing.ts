import { attachments, ELECTRONIC } from '../../approvals/attachments.ts'
import type { Request } from '../../approvals/requests.ts'
import { ownSignatory, prepareSignatures, signatories, signatures } from '../../approvals/signing.ts'
import { storeFile } from '../../files/files.ts'
import type { Org } from '../../organisation/orgs.ts'
import { randomName } from '../../storage/secrets.ts'
import { now } from '../../time.ts'
import { docx } from '../docx.ts'

/** Files of seal requests: a passed one has one in each state of signing. */
export function seedSigning(firm: Org, { draft, waiting, passed }: Record<'draft' | 'waiting' | 'passed', Request>) {
  const unit = { org_id: firm.id, type: 1, contact_type: 1, is_self: 0 } as const
  const buyer = signatories.insert({ ...unit, name: '杭州禾岸家居有限公司', recipient_name: '顾清', contact: '13900000011' })
  const supplier = signatories.insert({ ...unit, name: '宁波恒昱新材料有限公司', recipient_name: '', contact: '13900000012' })
  const person = { ...unit, type: 2, name: '林晓峰', recipient_name: '', contact_type: 2, contact: 'client@example.com' } as const
  const client = signatories.insert(person)
  const own = ownSignatory(firm)

  function put({ id: linkid, add_uid: user_id }: Request, file_name: string, type: number, qy_type: number, ...signers: number[]) {
    const place = { file_type: 'firmfile', linktype: 2, linkid, org_id: firm.id, user_id, is_tem_file: 0 } as const
    const text = docx(`${file_name}\n一、双方依本文约定的事项办理。\n二、本文自各方签署之日起生效。`)
    const file = storeFile({ ...place, file_name, ext: 'docx', save_path: `firmfile/${randomName()}.docx` }, text)
    const attachment = attachments.insert({ file_id: file.id, type, qy_type, sig_ids: signers, qy_status: '', msg: '' })
    if (qy_type === ELECTRONIC) prepareSignatures(attachment, firm)
    return attachment
  }
  put(draft, '律师函', 2, ELECTRONIC, own.id)
  put(waiting, '委托代理合同', 1, ELECTRONIC, own.id, client.id)
  put(waiting, '授权委托书', 0, 2)
  put(passed, '顾问服务合同', 1, ELECTRONIC, own.id, buyer.id)
  put(passed, '保密协议', 1, ELECTRONIC, own.id, supplier.id)
  const signing = put(passed, '补充协议', 1, ELECTRONIC, own.id, buyer.id)
  const complete = put(passed, '年度顾问服务报告', 2, ELECTRONIC, own.id)
  attachments.update(signing.id, { qy_status: 'SIGNING' })
  attachments.update(complete.id, { qy_status: 'COMPLETE' })
  for (const { file_id } of [signing, complete])
    for (const { id, sig_id } of signatures.all({ file_id })) {
      const { name, is_self } = signatories.get(sig_id)!
      signatures.update(id, { name, ...(is_self ? { status: 'COMPLETE', signed_at: now() } : { status: 'SIGNING' }) })
    }
}
