import { expect, test } from 'vitest'
import { members, orgs } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { useServer } from '../testing.ts'
import { requests, steps } from './requests.ts'
import { rules } from './rules.ts'

const { ask, signIn } = useServer()

test('the successor of a removed approver gets their open steps, and is asked once in each later level', async () => {
  const person = (name: string) => users.find({ email: `${name}@example.com` })!
  const shen = person('shenyifan')
  const zhou = person('zhoumin')
  const firm = orgs.find({ type: 3 })!
  const level = { auditor: `${shen.id},${zhou.id}`, passLimit: 2 }
  const rule = rules.insert({ org_id: firm.id, name: '双人审批', remark: '', process: [level, level], stopped: 0 })
  const applicant = { token: await signIn('luqing') }
  const seal = { title: '合同用印', num: '2', type: '1', linktype: '0', rule_id: String(rule.id), status: '1' }
  const { code } = (await ask('post', 'firmstamp', seal, applicant)).data
  rules.update(rule.id, { process: [{ auditor: `${zhou.id},${shen.id}`, passLimit: 2 }] })
  const halfwayRequest = requests.find({ code: (await ask('post', 'firmstamp', seal, applicant)).data.code })!
  const decidedStep = steps.find({ request_id: halfwayRequest.id, lawyer_id: shen.id })!
  await ask('put', `firmapproval/${decidedStep.id}`, { result: '2' }, { token: await signIn('shenyifan') })
  rules.update(rule.id, { process: [level, level], stopped: 1 })

  const memberId = (user: { id: number }) => String(100_000 + members.find({ org_id: firm.id, user_id: user.id })!.id)
  const removal = { member_id: memberId(shen), audit_receiver: memberId(zhou) }
  expect(await ask('delete', 'member', removal, { token: await signIn('chenli') })).toMatchObject({ code: 0 })

  expect(rules.get(rule.id)!.process).toEqual([1, 2].map(() => ({ auditor: String(zhou.id), passLimit: 1 })))
  const request = requests.find({ code })!
  const waitingSteps = () => steps.all({ request_id: request.id, lawyer_id: zhou.id, result: 1 })
  const decider = { token: await signIn('zhoumin') }
  for (const openCount of [2, 1, 1]) {
    expect(waitingSteps()).toHaveLength(openCount)
    expect(await ask('put', `firmapproval/${waitingSteps()[0]!.id}`, { result: '2' }, decider)).toMatchObject({ code: 0 })
  }
  expect(requests.get(request.id)!.status).toBe(2)
  const trail = (await ask('get', 'firmapproval', { linkid: String(halfwayRequest.id), linktype: '2' }, applicant)).data.data
  expect(trail.map((step: { lawyer_id: number }) => step.lawyer_id)).toEqual([zhou.id, shen.id])
})
