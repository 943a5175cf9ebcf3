import { sendSms as group } from '../../src/api/groups/sendSms.ts'
import { defineRoutes, forEveryone, withMessage } from '../call.ts'
import { accessTokens } from '../people/accessTokens.ts'
import { isDigest, type User, users } from '../people/accounts.ts'
import { checkCode, codeText, createCode, sendSmsCode, smsPurposes } from '../people/codes.ts'
import { emailPattern } from '../people/contactData.ts'
import { deliver } from '../people/delivery.ts'
import { changePassword } from '../people/signIn.ts'
import { refuse } from '../refusal.ts'

const PASSWORD = smsPurposes[5]!

/** Removes every other way to sign in: before the owner proved the address, somebody else may have registered with it. */
function closeOtherWays({ id }: User) {
  users.update(id, { active: 1, mobile: '', bind_mobile: 0, wx_openid: '', wxapp_openid: '', apple_openid: '', bind_wxgz: 0 })
  accessTokens.remove({ user_id: id })
}

export default defineRoutes(group, {
  sendSms: forEveryone(({ data }) => sendSmsCode(data)),
  forget: forEveryone(({ data: { email = '' } }) => {
    if (!emailPattern.test(email)) refuse('邮箱格式不正确')
    // Each address gets a code and the same answer, also later for a wrong code: nobody can find out which ones have an account.
    const { code } = createCode(email, PASSWORD)
    if (users.find({ email })) void deliver(email, codeText(code))
    return withMessage('验证码已发送，如未收到请联系管理员')
  }),
  checkRepwd: forEveryone(({ data }) => {
    const { check_type, token, password = '' } = data
    const field = check_type === 'mobile' ? 'mobile' : 'email'
    const target = data[field] ?? ''
    if (!isDigest(password)) refuse('请输入密码')
    checkCode(target, PASSWORD, token)
    // Only a bound number counts: one that was given up may be another user's by now.
    const owner = field === 'mobile' ? { mobile: target, bind_mobile: 1 } : { email: target }
    const account = users.find(owner) ?? refuse('账号不存在')
    changePassword(account, password)
    if (field === 'mobile' || account.active) return withMessage('密码重置成功，请重新登录')
    closeOtherWays(account)
    return withMessage('密码重置成功，请用邮箱登录并重新绑定手机号')
  }),
})
