import { user } from '../../src/api/groups/user.ts'
import {
  allForClients,
  type Call,
  defineRoutes,
  forClients,
  forEveryone,
  type GuestCall,
  type MessageAnswer,
  withMessage,
} from '../call.ts'
import { isDemo } from '../demo/isDemo.ts'
import { entranceTo } from '../matters/access/door.ts'
import { createUser, needSpace, spaceList } from '../organisation/spaces.ts'
import { hashPassword, toProfile, type User, users } from '../people/accounts.ts'
import { activationAddress, checkCode, codes, sendCode } from '../people/codes.ts'
import { bindConnection } from '../people/notices.ts'
import { isProved, saveProof } from '../people/proofs.ts'
import { endSessionsOf, startSession } from '../people/sessions.ts'
import { isRightPassword } from '../people/tries.ts'
import { findChoice } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { changeCalendarPath } from '../schedule/subscription.ts'
import { ExpiringCache } from '../storage/memory.ts'
import { randomName } from '../storage/secrets.ts'
import { publishedVersion } from '../storage/versions.ts'

const mobilePattern = /^1[1-9]\d{9}$/
const emailPattern = /^(?=.{1,254}$)[\w-]+(\.[\w-]+)*@([\w-]+\.)+[a-zA-Z]{2,7}$/
const isDigest = (text: string | undefined): text is string => /^[\da-f]{32}$/.test(text ?? '')

/** The purposes of SMS codes by the numbers that the app sends. */
export const smsPurposes: Record<string, string> = { 1: 'team', 2: 'firm', 3: 'mobile', 4: 'login', 5: 'password', 6: 'register' }

const UNBIND = 'unbind mobile'

/** Sends a code by SMS for one purpose. */
export function sendSms({ mobile: number = '', type = '' }: Record<string, string>) {
  const purpose = findChoice(smsPurposes, type)
  if (!purpose) refuse('验证码类型有误')
  if (!mobilePattern.test(number)) refuse('请填写正确的手机号')
  sendCode(number, purpose)
  return withMessage('验证码已发送')
}

const linkableIds = ['wx_openid', 'wxapp_openid', 'apple_openid'] as const

/** Links account ids that this very phone has proved through their provider; others are passed over. */
function linkAccounts(account: User, data: Record<string, string>) {
  for (const field of linkableIds) {
    const id = data[field]
    if (!id || !data.device_id || !isProved(data.device_id, field, id)) continue
    for (const previousOwner of users.all({ [field]: id })) users.update(previousOwner.id, { [field]: '' })
    users.update(account.id, { [field]: id })
  }
}

function startSignIn(account: User, data: Record<string, string> = {}) {
  linkAccounts(account, data)
  const user = users.get(account.id)!
  return { token: startSession(user), user_info: toProfile(user) }
}

function login({ data }: GuestCall) {
  if (data.mobile !== undefined) {
    const account = users.find({ mobile: data.mobile, bind_mobile: 1 })
    if (!account) refuse('该手机号未注册')
    checkCode(data.mobile, smsPurposes[4]!, data.code)
    return startSignIn(account)
  }
  const { email: name = '', password } = data
  const account = name ? (users.find({ email: name }) ?? users.find({ mobile: name, bind_mobile: 1 })) : undefined
  if (!isRightPassword(name, password, account?.password) || !account) refuse('账号或密码错误')
  return startSignIn(account, data)
}

function needFreeMobile(number: string) {
  if (!mobilePattern.test(number)) refuse('请填写正确的手机号')
  if (users.find({ mobile: number, bind_mobile: 1 })) refuse('该手机号已注册')
}

function register({ data }: GuestCall) {
  const { email: address = '', mobile: number = '', name = '', lawfirm = '', password, reg_from = '' } = data
  if (!name.trim()) refuse('姓名不能为空')
  if (!emailPattern.test(address)) refuse('邮箱格式不正确')
  if (users.find({ email: address })) refuse('该邮箱已注册')
  if (!isDigest(password)) refuse('密码不能为空')
  needFreeMobile(number)
  checkCode(number, smsPurposes[6]!, data.code)
  return startSignIn(
    createUser({ real_name: name, email: address, mobile: number, bind_mobile: 1, lawfirm, password: hashPassword(password), reg_from }),
    data,
  )
}

function simpleRegister({ data }: GuestCall) {
  const { mobile: number = '', name = '', lawfirm = '', reg_from = '' } = data
  if (!name.trim()) refuse('姓名不能为空')
  needFreeMobile(number)
  checkCode(number, smsPurposes[6]!, data.code)
  return startSignIn(createUser({ real_name: name, mobile: number, bind_mobile: 1, lawfirm, reg_from }))
}

/** Signs in with a linked provider account. A new user may link the account from this phone for a while. */
function signInByProvider(field: (typeof linkableIds)[number], id: string | undefined, { device_id }: Record<string, string>) {
  if (!id) refuse('授权失败，请重试')
  if (device_id) saveProof(device_id, field, id)
  return startSignIn(users.find({ [field]: id }) ?? refuse('该账号未注册或未绑定，请先注册账号'))
}

/** The demonstration's own WeChat vouches for its accounts with this token. */
const isWechatAccount = ({ wxapp_openid, access_token }: Record<string, string>) =>
  isDemo && Boolean(wxapp_openid) && access_token === `demo-${wxapp_openid}`

/** An id alone proves nothing; only those of the demonstration's own Apple are taken at their word. */
const isAppleAccount = ({ apple_openid = '' }: Record<string, string>) => isDemo && apple_openid.startsWith('demo-')

const ownFields = ['real_name', 'sex', 'birthday', 'per_des', 'lawfirm', 'card_years', 'card_num', 'wxnotify'] as const

function changeProfile({ data, id, user: account }: Call) {
  if (Number(id) !== account.id) refuse('只能修改自己的信息')
  const changes: Record<string, string | number | null> = {}
  for (const field of ownFields) if (data[field] !== undefined) changes[field] = data[field]
  if (changes.sex !== undefined) changes.sex = data.sex === '' ? null : Number(data.sex)
  if (changes.wxnotify !== undefined) changes.wxnotify = Number(data.wxnotify)
  // Only an empty id comes this way: it ends the link.
  if (data.wxapp_openid === '') changes.wxapp_openid = ''
  if (data.real_name !== undefined && !data.real_name.trim()) refuse('姓名不能为空')
  users.update(account.id, changes)
  return withMessage('操作成功', toProfile(users.get(account.id)!))
}

function bindMobile({ data, user: account }: Call) {
  const { mobile: number = '', code, operate_type, check_type } = data
  if (operate_type === 'cancel') {
    const target = check_type === 'email' ? account.email : account.mobile
    checkCode(target, check_type === 'email' ? UNBIND : smsPurposes[3]!, code)
    if (!account.email) refuse('请先绑定邮箱，否则将无法登录')
    users.update(account.id, { bind_mobile: 0 })
    return withMessage('解绑成功')
  }
  // The former number must agree first: a session alone must not be enough to take over an account.
  if (account.bind_mobile) refuse('请先解绑当前手机号')
  needFreeMobile(number)
  checkCode(number, smsPurposes[3]!, code)
  users.update(account.id, { mobile: number, bind_mobile: 1 })
  return withMessage('绑定成功')
}

// An address is proved in two steps: the first one's proof comes along with the second.
const EMAIL = 'email'
const NEW_EMAIL = 'new email'

function sendVerify({ data, user: account }: Call) {
  const { email: address = '', ver_id = '', ver_code = '' } = data
  if (!emailPattern.test(address)) refuse('邮箱格式不正确')
  const isSecond = Boolean(ver_id)
  if (isSecond && !isProved(account.id, EMAIL, ver_id, ver_code)) refuse('安全验证已失效，请重新开始')
  if (!isSecond && account.email && address !== account.email) refuse('请先验证当前邮箱')
  if (address !== account.email && users.find({ email: address })) refuse('该邮箱已被使用')
  return withMessage('验证码已发送', { id: sendCode(address, `${isSecond ? NEW_EMAIL : EMAIL} ${account.id}`).id })
}

/** A right code counts once. Its answer is remembered: the request comes again if it was lost. */
const recentAnswers = new ExpiringCache<MessageAnswer>(10 * 60_000)
function checkVerify(call: Call) {
  const { data, id, user: account } = call
  const cacheKey = [account.id, id, data.code ?? '', data.email ?? '']
  const answer = recentAnswers.get(...cacheKey) ?? verify(call)
  recentAnswers.set(answer, ...cacheKey)
  return answer
}
function verify({ data, id, user: account }: Call) {
  const sentCode = codes.get(id)
  const isSecond = data.email !== undefined
  if (!sentCode || (isSecond && sentCode.target !== data.email)) refuse('验证码已过期，请重新获取')
  checkCode(sentCode.target, `${isSecond ? NEW_EMAIL : EMAIL} ${account.id}`, data.code)
  if (isSecond) {
    // The address may have been registered since the code was sent.
    if (users.all({ email: sentCode.target }).some((other) => other.id !== account.id)) refuse('该邮箱已被使用')
    users.update(account.id, { email: sentCode.target, active: 1 })
    return withMessage('操作成功')
  }
  const ver_code = randomName()
  saveProof(account.id, EMAIL, sentCode.id, ver_code)
  return withMessage('验证成功', { ver_id: sentCode.id, ver_code })
}

/** Ends the user's other sessions too and changes the calendar's address, in case others knew the former password. */
export function changePassword(account: User, password: string, exceptSessionId?: number) {
  users.update(account.id, { password: hashPassword(password) })
  endSessionsOf(account, exceptSessionId)
  changeCalendarPath(account.id)
}

const routes = defineRoutes(user, {
  login: forEveryone(login),
  register: forEveryone(register),
  simpleRegister: forEveryone(simpleRegister),
  appLogin: forEveryone(({ data }) => signInByProvider('wxapp_openid', isWechatAccount(data) ? data.wxapp_openid : undefined, data)),
  loginByAppleOpenid: forEveryone(({ data }) =>
    signInByProvider('apple_openid', isAppleAccount(data) ? data.apple_openid : undefined, data),
  ),
  getUser: ({ user: account }) => toProfile(account),
  putUser: changeProfile,
  setpwd({ data, user: account, session, rights }) {
    if (account.password && !isRightPassword(account.id, data.old_password, account.password)) refuse('当前密码错误')
    if (!isDigest(data.password)) refuse('请输入新密码')
    changePassword(account, data.password, session)
    return withMessage(`密码修改成功${rights.may('subCanlendar') ? '，日程订阅链接已更新' : ''}`)
  },
  getVInfo({ data, user: account, session }) {
    bindConnection(account.id, session, data.sid ?? '')
  },
  bindWx({ data, user: account }) {
    if (!data.code) refuse('授权失败，请重试')
    users.update(account.id, { wx_openid: `wx-${account.id}` })
    return { wx_openid: `wx-${account.id}` }
  },
  bindWxapp({ data, user: account }) {
    if (!isWechatAccount(data)) refuse('授权失败，请重试')
    const linkedUser = users.find({ wxapp_openid: data.wxapp_openid })
    if (linkedUser && linkedUser.id !== account.id) refuse('该微信已绑定其他账号')
    users.update(account.id, { wxapp_openid: data.wxapp_openid })
    return withMessage('绑定成功')
  },
  getAppVersion: forEveryone(({ id }) => publishedVersion(id)),
  spaceList: ({ user: account, org }) => spaceList(account, org.id),
  switchspace({ data, user: account }) {
    const { id } = needSpace(account, Number(data.org_id))
    users.update(account.id, { org_id: id })
    return spaceList(account, id)
  },
  // Guests may ask too: a shared matter can be opened without a session.
  getPermission: forEveryone(
    () => ({ page: [], action: [] }),
    // `link_type` counts from 2 here: a case, a project, a client.
    forClients(({ data, user: account, rights }) =>
      rights.lists(data.link_type ? entranceTo((Number(data.link_type) - 1) as 1, data.link_id ?? '', account) : undefined),
    ),
  ),
  sendSms: forEveryone(({ data }) => sendSms(data)),
  sendUnbindEmailCode({ user: account }) {
    if (!account.email) refuse('请先绑定邮箱')
    sendCode(account.email, UNBIND)
    return withMessage('验证码已发送至您的邮箱')
  },
  sendVerify,
  checkVerify,
  bindMobile,
  sendActiveEmail({ user: account, site }) {
    if (!account.email) refuse('请先绑定邮箱')
    sendCode(account.email, 'activate', (code) => `激活邮箱 ${activationAddress(site, account.email, code)}`)
    return withMessage('激活邮件已发送，请查收')
  },
})

export default allForClients(routes)
