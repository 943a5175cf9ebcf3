import { api } from '@/api'
import { toast } from '@/container'
import { firstComplaint, isMobile } from '@/domain/people/account'
import { useCodeCountdown } from './codeCountdown'

const showRefusal = (text: string) => void toast(text, { duration: 700, mask: true })

/** Sends codes by SMS with which a guest signs in (4) or registers (6). */
export function useSmsCode() {
  const { secondsLeft, start } = useCodeCountdown()
  function sendCode(type: 4 | 6, mobile: string) {
    if (!isMobile(mobile)) return showRefusal('请填写正确的手机号')
    start()
    api.user.sendSms({ client_type: 'app', type, mobile }).catch(() => undefined)
  }
  return { secondsLeft, sendCode }
}

/** Whether a sign-in by code can be sent. If not, the user is told why. */
export function checkSignInFields({ mobile, code }: { mobile: string; code: string }): boolean {
  const refusal = firstComplaint([
    [!isMobile(mobile), '请填写正确的手机号'],
    [!code, '请输入验证码'],
  ])
  if (refusal) showRefusal(refusal)
  return !refusal
}
