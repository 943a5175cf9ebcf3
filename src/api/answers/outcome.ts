import { watch } from 'vue'
import { address, currentPath, currentQuery, currentTitle, linkTo, modal, signInValues, toast, trackPage } from '@/container'
import type { HttpAnswer } from '@/phone/http'
import { dispatch, state } from '@/store'
import { forgetSession } from '@/store/sessionData'
import { type Envelope, REPEATED_REQUEST } from './envelope'

/** Changes with every sign-in and sign-out, not when an answer renews the token. */
let sessionNumber = 0
let renewedToken: string | undefined
watch(
  () => state.user_info.token,
  (token) => {
    if (!token || token !== renewedToken) sessionNumber++
  },
  { flush: 'sync' },
)

async function notifySessionEnded(text: string) {
  if (state.hasModel) return
  dispatch('SET_HAS_MODEL', true)
  const answer = await modal({ text, cancel: false })
  dispatch('SET_HAS_MODEL', false)
  if (answer !== 'confirm') return
  // A signed-out user returns to the opened page after signing in.
  const returnPath = state.user_info.login ? undefined : currentPath()
  const callback = { url: `/${address(returnPath ?? '', currentQuery())}`, routerType: 'reLaunch' }
  forgetSession()
  linkTo({ url: '/packageOther/login-guide/index', routerType: 'reLaunch', data: returnPath ? { callback } : undefined })
}

async function offerRegistration(text: string) {
  const answer = await modal({ text, confirm: '注册账号', cancel: '账号登录' })
  const data = signInValues(currentQuery())
  if (answer === 'confirm') linkTo({ url: '/packageOther/login/index?isRegister=1&pageFrom=loginGuide', data })
}

const showMessage = (text: string, title?: string) => void modal({ title, text, cancel: false })

function notifyOutcome(path: string, { code, msg = '' }: Envelope<unknown>, title?: string) {
  if (code === 0) {
    if (msg) toast(msg, { duration: 2000 })
  } else if (path.includes('loginByWx')) void offerRegistration(msg)
  // REPEATED_REQUEST is not shown: `useForm` continues with the stored record.
  else if (msg !== REPEATED_REQUEST) showMessage(msg, title)
}

export const notifyUnreachable = () => void setTimeout(() => toast('网络不流畅，请稍后再试', { duration: 2000 }), 100)

const secretKeys = /password|token|openid|unionid|^code$/i
/** A copy for the log without secrets. `code` is a secret only as text (an SMS code), not as the number in an answer. */
const maskSecrets = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value, (key, entry) => (typeof entry === 'string' && secretKeys.test(key) ? '***' : entry)))

/** Requests whose answers have not come yet. */
const pendingRequests = new Set<Promise<unknown>>()

/** Whether another answer has replaced this token. Waits for the requests under way, because one of them may do it. */
async function isOutdated(token?: string) {
  if (token === state.user_info.token) await Promise.allSettled(pendingRequests)
  return token !== state.user_info.token
}

interface RequestDetails {
  verb: string
  path: string
  values: Record<string, string>
  /** The caller shows its own message for a failure without `msg`. */
  isSilent?: boolean
}

/** Called before a request is sent. Its functions store a renewed token, end the session and show errors. */
export function createAnswerHandler({ verb, path, values, isSilent }: RequestDetails) {
  const requestSession = sessionNumber
  const { token } = state.user_info
  // A late answer to a request of a former session neither renews nor ends the current one.
  const isCurrentSession = () => requestSession === sessionNumber
  const isHere = trackPage()
  const pageName = currentTitle()
  /** The title of an error dialog: the page's name if the user has left the page, else none. */
  const dialogTitle = () => (isHere() ? undefined : pageName)

  return {
    /** Waits for the answer and stores a renewed token. After a sign-out the promise never settles: another user may be there. */
    receive<T extends Pick<HttpAnswer, 'headers'>>(answer: Promise<T>): Promise<T> {
      const handledAnswer = answer.then((httpAnswer) => {
        const token = httpAnswer.headers.authorization?.slice('Bearer '.length)
        if (token && isCurrentSession()) {
          renewedToken = token
          dispatch('set_user_info', { ...state.user_info, token })
        }
        return httpAnswer
      })
      pendingRequests.add(handledAnswer)
      const onSettled = () => pendingRequests.delete(handledAnswer)
      handledAnswer.then(onSettled, onSettled)
      return handledAnswer.finally(() => (token && !isCurrentSession() ? new Promise(() => {}) : undefined))
    },

    /** True if the server refused the token only because another answer had renewed it: the request is sent again. */
    async mustResend({ body }: Pick<HttpAnswer, 'body'>) {
      return (body as Envelope<unknown> | null)?.code === 2 && (await isOutdated(token)) && isCurrentSession()
    },

    /** undefined when the session has ended. */
    readEnvelope<T>({ status, body }: Pick<HttpAnswer, 'status' | 'body'>): Envelope<T> | undefined {
      const envelope = body as Envelope<T> | null
      if (status !== 200 || envelope?.code === undefined) {
        if (envelope?.msg) {
          console.error('请求失败', `[${verb}]${path}`, maskSecrets(values), maskSecrets({ status, body }))
          showMessage(envelope.msg, dialogTitle())
        } else if (!isSilent) showMessage('Oops~操作出现异常！', dialogTitle())
        // The error does not contain the answer, which may hold a token: uncaught errors are logged.
        throw new Error(`[${verb}]${path}: ${status}`)
      }
      if (envelope.code === 2) {
        if (isCurrentSession()) void notifySessionEnded(envelope.msg)
        return undefined
      }
      notifyOutcome(path, envelope, dialogTitle())
      return envelope
    },
  }
}
