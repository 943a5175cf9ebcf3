import { watch } from 'vue'
import { address, currentPath, currentQuery, currentTitle, linkTo, modal, toast, whileHere } from '@/container'
import type { HttpAnswer } from '@/phone/http'
import { dispatch, state } from '@/store'
import { forgetSession } from '@/store/kept'
import type { Envelope } from './envelope'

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

async function tellSessionEnded(text: string) {
  if (state.hasModel) return
  dispatch('SET_HAS_MODEL', true)
  const answer = await modal({ text, cancel: false })
  dispatch('SET_HAS_MODEL', false)
  if (answer !== 'confirm') return
  // Who had not signed in yet comes back to what they have opened.
  const opened = state.user_info.login ? undefined : currentPath()
  const callback = { url: `/${address(opened ?? '', currentQuery())}`, routerType: 'reLaunch' }
  forgetSession()
  linkTo({ url: '/packageOther/login-guide/index', routerType: 'reLaunch', data: opened ? { callback } : undefined })
}

async function offerRegistration(text: string) {
  const answer = await modal({ text, confirm: '注册账号', cancel: '账号登录' })
  // Who invited the new user goes along, and where to.
  const { inviterid, inviteType, inviteToken, callback } = currentQuery()
  const data = { inviterid, inviteType, inviteToken, callback }
  if (answer === 'confirm') linkTo({ url: '/packageOther/login/index?isRegister=1&pageFrom=loginGuide', data })
}

const inform = (text: string, title?: string) => void modal({ title, text, cancel: false })

function tell(path: string, { code, msg = '' }: Envelope<unknown>, title?: string) {
  if (code === 0) {
    if (msg) toast(msg, { duration: 2000 })
  } else if (path.includes('loginByWx')) void offerRegistration(msg)
  // `useForm` goes on with the stored record.
  else if (msg !== REPEATED) inform(msg, title)
}

export const tellUnreachable = () => void setTimeout(() => toast('网络不流畅，请稍后再试', { duration: 2000 }), 100)

const secret = /password|token|openid|unionid|^code$/i
/** A copy for the log. The number under `code` of an answer is no secret, the text under `code` of a form is. */
const masked = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value, (key, entry) => (typeof entry === 'string' && secret.test(key) ? '***' : entry)))

/** Requests whose answers have not come yet. */
const underWay = new Set<Promise<unknown>>()

/** Whether another answer has brought a new token since, or brings it now. */
async function isOutdated(token?: string) {
  if (token === state.user_info.token) await Promise.allSettled(underWay)
  return token !== state.user_info.token
}

interface Asked {
  verb: string
  path: string
  values: Record<string, string>
  /** The caller tells of failures without words itself. */
  silent?: boolean
}

/** What every request has in common from now on: its answer may renew or end the session, and the user is told of a failure. */
export function begin({ verb, path, values, silent }: Asked) {
  const sentIn = session
  const { token } = state.user_info
  // A late answer to a former session neither renews nor ends the one that runs now.
  const isCurrent = () => sentIn === session
  const isHere = whileHere()
  const page = currentTitle()
  /** Names the page in a refusal that comes after the user has left it. */
  const title = () => (isHere() ? undefined : page)

  return {
    /** Waits for the answer and keeps the token that it may bring. Nobody hears what comes for a user who has signed out: another may sit there. */
    sent<T extends Pick<HttpAnswer, 'headers'>>(answer: Promise<T>): Promise<T> {
      const taken = answer.then((it) => {
        const token = it.headers.authorization?.slice('Bearer '.length)
        if (token && isCurrent()) {
          renewed = token
          dispatch('set_user_info', { ...state.user_info, token })
        }
        return it
      })
      underWay.add(taken)
      const over = () => underWay.delete(taken)
      taken.then(over, over)
      return taken.finally(() => (token && !isCurrent() ? new Promise(() => {}) : undefined))
    },

    /** The token was renewed while the request was on its way: it is the request that is outdated, not the session. */
    async mustGoAgain({ body }: Pick<HttpAnswer, 'body'>) {
      return (body as Envelope<unknown> | null)?.code === 2 && (await isOutdated(token)) && isCurrent()
    },

    /** Nothing when the session has ended. */
    read<T>({ status, body }: Pick<HttpAnswer, 'status' | 'body'>): Envelope<T> | undefined {
      const envelope = body as Envelope<T> | null
      if (status !== 200 || envelope?.code === undefined) {
        if (envelope?.msg) {
          console.error('请求失败', `[${verb}]${path}`, masked(values), masked({ status, body }))
          inform(envelope.msg, title())
        } else if (!silent) inform('Oops~操作出现异常！', title())
        // Not the answer itself: what nobody catches ends in the log, and it may hold a token.
        throw new Error(`[${verb}]${path}: ${status}`)
      }
      if (envelope.code === 2) {
        if (isCurrent()) void tellSessionEnded(envelope.msg)
        return undefined
      }
      tell(path, envelope, title())
      return envelope
    },
  }
}
