import { expect, test } from 'vitest'
import { files, storeFile } from '../files/files.ts'
import { users } from '../people/accounts.ts'
import { useServer } from '../testing.ts'
import { requests } from './requests.ts'
import { signatories, signatures } from './signing.ts'

const { ask, signIn } = useServer()

interface ListedFile {
  id: number
  file_name: string
  qy_status: string
  contract_id: number
  esr_arr: { sig_id: number; name: string }[]
}

test('approvers cannot get the signing links of others, and signing starts only after approval', async () => {
  const [lu, shen, zhou] = await Promise.all(['luqing', 'shenyifan', 'zhoumin'].map(signIn))
  const filesOf = async (title: string, token: string) => {
    const linkid = String(requests.find({ kind: 2, title })!.id)
    return (await ask('get', 'firmfile', { linktype: '2', linkid }, { token })).data.data as ListedFile[]
  }
  const [waitingFile] = await filesOf('委托代理合同用印', lu!)
  expect(await ask('post', 'elecsignfile', { firmfile_id: String(waitingFile!.id) }, { token: lu! })).toMatchObject({
    msg: '申请通过后才能发起签署',
  })
  const signingFile = (await filesOf('年度顾问服务报告用印', zhou!)).find(({ qy_status }) => qy_status === 'SIGNING')!
  const address = (token: string, sig_id: number) =>
    ask('get', 'getSignPageUrl', { contract_id: String(signingFile.contract_id), sig_id: String(sig_id) }, { token })
  const [ownSigner, buyer] = signingFile.esr_arr
  expect((await address(shen!, buyer!.sig_id)).data).toMatch(/\/sign\/\w{32}$/)
  // An approver may read the request, but gets no address with which others sign.
  expect(await address(zhou!, buyer!.sig_id)).toMatchObject({ msg: '无权限操作！' })
  expect((await address(zhou!, ownSigner!.sig_id)).code).toBe(0)
  expect((await ask('get', `elecsignatory/${buyer!.sig_id}`, {}, { token: zhou! })).code).toBe(1)
})

test('correcting a signatory changes it on the user’s own files only', async () => {
  const token = await signIn('hexiaoyu')
  const { id: user_id } = users.find({ email: 'hexiaoyu@example.com' })!
  const signatory = signatories.find({ contact: 'client@example.com' })!
  const foreignSignature = signatures.find({ sig_id: signatory.id })!
  const correctContact = (sig_id: number) => {
    const person = { type: '2', name: signatory.name, contact_type: '2', recipient_name: '', contact: 'else@example.com' }
    return ask('put', `elecsignatory/${sig_id}`, person, { token })
  }
  expect(await correctContact(signatory.id)).toMatchObject({ code: 1 })

  const fileInfo = { user_id, file_type: 'firmfile', file_name: '合同', ext: 'txt', save_path: 'own', is_tem_file: 1 } as const
  const file = storeFile(fileInfo, Buffer.from('合同'))
  const file_datas = JSON.stringify([{ file_id: file.id, type: 1, qy_type: 1, sig_ids: [signatory.id] }])
  const rule_id = String(requests.find({ kind: 2 })!.rule_id)
  const applyForSeal = async (title: string) => {
    const { code } = (await ask('post', 'firmstamp', { title, num: '1', type: '1', rule_id, file_datas }, { token })).data
    return files.all({ file_type: 'firmfile', linktype: 2, linkid: requests.find({ code })!.id }).map(({ file_name }) => file_name)
  }
  // The second request comes from the same form, which was saved again as another one.
  expect([await applyForSeal('用印'), await applyForSeal('合同用印')]).toEqual([['合同'], ['合同']])
  expect(await correctContact(signatory.id)).toMatchObject({ code: 0 })
  const contactAt = (file_id: number) => signatures.all({ file_id }).map(({ sig_id }) => signatories.get(sig_id)!.contact)
  expect(contactAt(file.id)).toEqual(['else@example.com'])
  expect(contactAt(foreignSignature.file_id)).toContain('client@example.com')
})

test('one account cannot send any number of invitations to sign', async () => {
  const token = await signIn('hexiaoyu')
  const { id: user_id } = users.find({ email: 'hexiaoyu@example.com' })!
  const { org_id, rule_id } = requests.find({ kind: 2 })!
  const person = { type: 2, name: '张三', contact_type: 1, recipient_name: '', org_id, is_self: 0 } as const
  const sig_ids = Array.from({ length: 300 }, (_, at) => signatories.insert({ ...person, contact: `138${String(at).padStart(8, '0')}` }).id)
  const fileInfo = { user_id, file_type: 'firmfile', file_name: '合同', ext: 'txt', save_path: 'many', is_tem_file: 1 } as const
  const file_datas = JSON.stringify([{ file_id: storeFile(fileInfo, Buffer.from('合同')).id, type: 1, qy_type: 1, sig_ids }])
  const form = { title: '群发', num: '1', type: '1', rule_id: String(rule_id), file_datas }
  const { code } = (await ask('post', 'firmstamp', form, { token })).data
  const { id } = requests.find({ code })!
  requests.update(id, { status: 2 })
  const file = files.find({ file_type: 'firmfile', linktype: 2, linkid: id })!
  const answer = await ask('post', 'elecsignfile', { firmfile_id: String(file.id) }, { token })
  expect(answer).toMatchObject({ code: 1, msg: '签署邀请发送过于频繁，请一小时后再试' })
})
