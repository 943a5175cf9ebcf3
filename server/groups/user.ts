import { user } from '../../src/api/groups/user.ts'
import { allForClients, type Call, DeferredAnswer, defineRoutes, forClients, forEveryone, withMessage } from '../call.ts'
import { isDemo } from '../demo/isDemo.ts'
import { entranceTo } from '../matters/access/door.ts'
import { needSpace, spaceList } from '../organisation/spaces.ts'
import { isDigest, toProfile, users } from '../people/accounts.ts'
import { bindMobile, checkVerify, sendActivation, sendUnbindCode, sendVerify } from '../people/contactData.ts'
import { bindConnection } from '../people/notices.ts'
import { registerPhone } from '../people/phones.ts'
import { wechatAccountOf } from '../people/providers.ts'
import { changePassword, linkWechat, login, register, signInByApple, signInByWechat, simpleRegister } from '../people/signIn.ts'
import { isRightPassword } from '../people/tries.ts'
import { refuse } from '../refusal.ts'
import { publishedVersion } from '../storage/versions.ts'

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

const routes = defineRoutes(user, {
  login: forEveryone(login),
  register: forEveryone(register),
  simpleRegister: forEveryone(simpleRegister),
  appLogin: forEveryone(signInByWechat),
  loginByAppleOpenid: forEveryone(signInByApple),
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
    if (data.device_id !== undefined) registerPhone({ session, user_id: account.id, device_id: data.device_id })
  },
  bindWx: ({ data, user: account }) =>
    new DeferredAnswer(async () => {
      if (!data.code) refuse('授权失败，请重试')
      const { openid: wx_openid } = isDemo ? { openid: `wx-${account.id}` } : await wechatAccountOf(data.code)
      users.update(account.id, { wx_openid })
      return { wx_openid }
    }),
  bindWxapp: linkWechat,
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
  sendUnbindEmailCode: sendUnbindCode,
  sendVerify,
  checkVerify,
  bindMobile,
  sendActiveEmail: sendActivation,
})

export default allForClients(routes)
