import { watch } from 'vue'
import { address, currentPath, currentQuery, currentTitle, linkTo, modal, signInValues, toast, trackPage } from '@/container'
import type { HttpAnswer } from '@/phone/http'
import { dispatch, state } from '@/store'
import { forgetSession } from '@/store/kept'
import { type Envelope, REPEATED } from './envelope'

/** Changes with every sign-in and sign-out, not when an answer renews the token. */
let session = 0
let renewed: string | undefined
watch(
  () => state.user_info.token,
  (token) => {
    if (!token || token !== renewed) session++
  },
  { flush: 'sync' },
)

async function tellSessionEnded(text: string) {
  if (state.hasModel) return
  dispatch('SET_HAS_MODEL', true)
  const answer = await modal({ text, cancel: false })
  dispatch('SET_HAS_MODEL', false)
  if (answer !== 'confirm') return
  // A signed-out user returns to the opened page after signing in.
  const opened = state.user_info.login ? undefined : currentPath()
  const callback = { url: `/${address(opened ?? '', currentQuery())}`, routerType: 'reLaunch' }
  forgetSession()
  linkTo({ url: '/packageOther/login-guide/index', routerType: 'reLaunch', data: opened ? { callback } : undefined })
}

async function offerRegistration(text: string) {
  const answer = await modal({ text, confirm: '注册账号', cancel: '账号登录' })
  const data = signInValues(currentQuery())
  if (answer === 'confirm') linkTo({ url: '/packageOther/login/index?isRegister=1&pageFrom=loginGuide', data })
}

const inform = (text: string, title?: string) => void modal({ title, text, cancel: false })

function tell(path: string, { code, msg = '' }: Envelope<unknown>, title?: string) {
  if (code === 0) {
    if (msg) toast(msg, { duration: 2000 })
  } else if (path.includes('loginByWx')) void offerRegistration(msg)
  // REPEATED is not shown: `useForm` continues with the stored record.
  else if (msg !== REPEATED) inform(msg, title)
}

export const tellUnreachable = () => void setTimeout(() => toast('网络不流畅，请稍后再试', { duration: 2000 }), 100)

const secret = /password|token|openid|unionid|^code$/i
/** A copy for the log without secrets. `code` is a secret only as text (an SMS code), not as the number in an answer. */
const masked = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value, (key, entry) => (typeof entry === 'string' && secret.test(key) ? '***' : entry)))

/** Requests whose answers have not come yet. */
const underWay = new Set<Promise<unknown>>()

/** Whether another answer has replaced this token. Waits for the requests under way, because one of them may do it. */
async function isOutdated(token?: string) {
  if (token === state.user_info.token) await Promise.allSettled(underWay)
  return token !== state.user_info.token
}

interface Asked {
  verb: string
  path: string
  values: Record<string, string>
  /** The caller shows its own message for a failure without `msg`. */
  silent?: boolean
}

/** Called before a request is sent. Its functions store a renewed token, end the session and show errors. */
export function begin({ verb, path, values, silent }: Asked) {
  const sentIn = session
  const { token } = state.user_info
  // A late answer to a request of a former session neither renews nor ends the current one.
  const isCurrent = () => sentIn === session
  const isHere = trackPage()
  const page = currentTitle()
  /** The title of an error dialog: the page's name if the user has left the page, else none. */
  const title = () => (isHere() ? undefined : page)

  return {
    /** Waits for the answer and stores a renewed token. After a sign-out the promise never settles: another user may be there. */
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

    /** True if the server refused the token only because another answer had renewed it: the request is sent again. */
    async mustGoAgain({ body }: Pick<HttpAnswer, 'body'>) {
      return (body as Envelope<unknown> | null)?.code === 2 && (await isOutdated(token)) && isCurrent()
    },

    /** undefined when the session has ended. */
    read<T>({ status, body }: Pick<HttpAnswer, 'status' | 'body'>): Envelope<T> | undefined {
      const envelope = body as Envelope<T> | null
      if (status !== 200 || envelope?.code === undefined) {
        if (envelope?.msg) {
          console.error('请求失败', `[${verb}]${path}`, masked(values), masked({ status, body }))
          inform(envelope.msg, title())
        } else if (!silent) inform('Oops~操作出现异常！', title())
        // The error does not contain the answer, which may hold a token: uncaught errors are logged.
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
