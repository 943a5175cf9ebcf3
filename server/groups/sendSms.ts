import { sendSms as group } from '../../src/api/groups/sendSms.ts'
import { answers, open, refuse, told } from '../call.ts'
import { hashed, users } from '../people/accounts.ts'
import { checkCode, limitSending, sendCode } from '../people/codes.ts'
import { endSessionsOf } from '../people/sessions.ts'
import { sendSms, smsPurposes } from './user.ts'

const PASSWORD = smsPurposes[5]!

export default answers(group, {
  sendSms: open(({ data }) => sendSms(data)),
  forget: open(({ data: { email = '' } }) => {
    // Nobody learns here who has an account.
    if (users.find({ email })) sendCode(email, PASSWORD)
    else limitSending(email)
    return told('验证码已发送至您的邮箱')
  }),
  checkRepwd: open(({ data }) => {
    const { check_type, token, password = '' } = data
    const field = check_type === 'mobile' ? 'mobile' : 'email'
    const target = data[field] ?? ''
    if (!/^[\da-f]{32}$/.test(password)) refuse('请输入密码')
    checkCode(target, PASSWORD, token)
    // A number that somebody has given up may be another user's by now.
    const owner = field === 'mobile' ? { mobile: target, bind_mobile: 1 } : { email: target }
    const account = users.find(owner) ?? refuse('账号不存在')
    users.update(account.id, { password: hashed(password) })
    endSessionsOf(account)
    return told('密码重置成功，请重新登录')
  }),
})
