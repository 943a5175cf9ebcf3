import { watch } from 'vue'
import { awaitAnswer, currentQuery, linkTo, modal, Tip, toast } from '@/container'
import { type HttpAnswer, request } from '@/phone/http'
import { network_timeout, server_base_url } from '@/settings'
import { dispatch, state } from '@/store'
import { cookieStorage } from '@/store/cookies'
import { drop } from './dropped'
import { encrypt } from './encrypt'
import type { Envelope } from './envelope'
import { fillLists, handleNewData } from './normalise'
import { isQuiet } from './quiet'
import type { Data, Verb } from './table'

/** Changes with every sign-in and sign-out, not when an answer renews the token. */
let session = 0
let renewed: string | undefined
watch(
  () => state.user_info.token,
  (token) => {
    if (token !== renewed) session++
  },
  { flush: 'sync' },
)

function renewToken({ headers }: HttpAnswer) {
  const token = headers.authorization?.slice('Bearer '.length)
  if (!token) return
  renewed = token
  dispatch('set_user_info', { ...state.user_info, token })
}

async function tellSessionEnded(text: string) {
  if (state.hasModel) return
  dispatch('SET_HAS_MODEL', true)
  const answer = await modal({ text, cancel: false })
  dispatch('SET_HAS_MODEL', false)
  if (answer !== 'confirm') return
  dispatch('set_user_info', null)
  cookieStorage.remove('user_org_id')
  linkTo({ url: '/packageOther/login-guide/index', routerType: 'reLaunch' })
}

async function offerRegistration(text: string) {
  const answer = await modal({ text, confirm: '注册账号', cancel: '账号登录' })
  // Who invited the new user goes along, and where to.
  const { inviterid, callback } = currentQuery()
  if (answer === 'confirm') linkTo({ url: '/packageOther/login/index?isRegister=1&pageFrom=loginGuide', data: { inviterid, callback } })
}

const inform = (text: string) => void Tip.alertDialog(text).catch(() => undefined)

const secret = /password|token|openid|unionid|^code$/i
/** A copy for the log. The number under `code` of an answer is no secret, the text under `code` of a form is. */
const masked = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value, (key, entry) => (typeof entry === 'string' && secret.test(key) ? '***' : entry)))

/** Requests whose answers have not come yet. */
const underWay = new Set<Promise<HttpAnswer>>()

function send(verb: Verb, path: string, values: Record<string, string>) {
  const form = new URLSearchParams(values).toString()
  const inAddress = verb === 'get' && form
  const sent = request({
    method: verb.toUpperCase(),
    url: server_base_url + path + (inAddress ? `?${form}` : ''),
    headers: encrypt(path, values),
    body: verb === 'get' ? undefined : form,
    timeout: network_timeout,
  })
  underWay.add(sent)
  const over = () => underWay.delete(sent)
  sent.then(over, over)
  return sent
}

/** Whether another answer has brought a new token since, or brings it now. */
async function isOutdated(token?: string) {
  if (token === state.user_info.token) await Promise.allSettled(underWay)
  return token !== state.user_info.token
}

function tell(path: string, { code, msg = '' }: Envelope<unknown>) {
  if (code === 0) {
    if (msg) toast(msg, { duration: 2000 })
  } else if (path.includes('loginByWx')) void offerRegistration(msg)
  else inform(msg)
}

/**
 * Asks the server. The user is told of every failure here; callers only branch on `code`.
 * An ended session never calls back: see `onRequestDropped`.
 */
export async function serve<T>(verb: Verb, path: string, data: Data = {}): Promise<Envelope<T>> {
  const values = handleNewData(data)
  const sentIn = session
  const { token } = state.user_info
  /** The assistant's chat tells of its own failures. */
  const silent = path === 'aiChat/2.0'
  const answered = isQuiet() ? () => undefined : awaitAnswer()

  let answer: HttpAnswer
  try {
    answer = await send(verb, path, values)
    // The token was renewed while the request was on its way: it is the request that is outdated, not the session.
    const refused = (answer.body as Envelope<T> | null)?.code === 2
    if (refused && (await isOutdated(token)) && sentIn === session) answer = await send(verb, path, values)
  } catch (error) {
    answered(true)
    if (silent) return drop()
    setTimeout(() => toast('网络不流畅，请稍后再试', { duration: 2000 }), 100)
    throw error
  }

  // A late answer to a former session neither renews nor ends the one that runs now.
  const current = sentIn === session
  if (current) renewToken(answer)
  answered()

  const envelope = answer.body as Envelope<T> | null
  if (answer.status !== 200 || envelope?.code === undefined) {
    if (envelope?.msg) {
      console.error('请求失败', `[${verb}]${path}`, masked(values), masked({ status: answer.status, body: answer.body }))
      inform(envelope.msg)
    } else if (!silent) inform('Oops~操作出现异常！')
    if (silent) return drop()
    // Not the answer itself: what nobody catches ends in the log, and it may hold a token.
    throw new Error(`[${verb}]${path}: ${answer.status}`)
  }
  if (envelope.code === 2) {
    if (current) void tellSessionEnded(envelope.msg)
    return drop()
  }
  tell(path, envelope)
  fillLists(envelope.data)
  return envelope
}
