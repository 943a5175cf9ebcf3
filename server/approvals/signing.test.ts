import { expect, test } from 'vitest'
import { useServer } from '../testing.ts'
import { requests } from './requests.ts'

const { ask, signIn } = useServer()

interface Listed {
  id: number
  file_name: string
  qy_status: string
  contract_id: number
  esr_arr: { sig_id: number; name: string }[]
}

test('only who may have a file signed learns the addresses, and nothing goes out before the request has passed', async () => {
  const [lu, shen, zhou] = await Promise.all(['luqing', 'shenyifan', 'zhoumin'].map(signIn))
  const filesOf = async (title: string, token: string) => {
    const linkid = String(requests.find({ kind: 2, title })!.id)
    return (await ask('get', 'firmfile', { linktype: '2', linkid }, { token })).data.data as Listed[]
  }
  const [waiting] = await filesOf('委托代理合同用印', lu!)
  expect(await ask('post', 'elecsignfile', { firmfile_id: String(waiting!.id) }, { token: lu! })).toMatchObject({
    msg: '申请通过后才能发起签署',
  })
  const signing = (await filesOf('年度顾问服务报告用印', zhou!)).find(({ qy_status }) => qy_status === 'SIGNING')!
  const address = (token: string, sig_id: number) =>
    ask('get', 'getSignPageUrl', { contract_id: String(signing.contract_id), sig_id: String(sig_id) }, { token })
  const [own, buyer] = signing.esr_arr
  expect((await address(shen!, buyer!.sig_id)).data).toMatch(/\/sign\/\w{32}$/)
  // An approver reads the request; the key of somebody's signature is not theirs.
  expect(await address(zhou!, buyer!.sig_id)).toMatchObject({ msg: '无权限操作！' })
  expect((await address(zhou!, own!.sig_id)).code).toBe(0)
  expect((await ask('get', `elecsignatory/${buyer!.sig_id}`, {}, { token: zhou! })).code).toBe(1)
})
