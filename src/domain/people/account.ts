import { tools_verify } from '@/utils'

/** 6 to 16 digits, letters and signs, of at least two of these kinds. */
const password = /^(?![0-9]+$)(?![a-zA-Z]+$)(?![!@#$%^&+=.]+$)[0-9a-zA-Z!@#$%^&+=.]{6,16}$/
const PASSWORD_RULE = '密码长度为6~16位，须包含字母、数字、特殊符号!@#$%^&+=.中的2种以上'

export const isMobile = (text: string) => tools_verify.checkStr(text, 'phone')
export const isEmail = (text: string) => tools_verify.checkStr(text, 'email')

/** The complaint about a new password; undefined if it keeps the rule. */
export const weakness = (text: string) => (password.test(text) ? undefined : PASSWORD_RULE)

/** The text of the first complaint that is true. */
export const firstOf = (complaints: [wrong: boolean, text: string][]) => complaints.find(([wrong]) => wrong)?.[1]

export const wrongEmail = (email: string) =>
  firstOf([
    [!email, '邮箱不能为空'],
    [!isEmail(email), '邮箱格式不正确'],
  ])
export const wrongMobile = (mobile: string) =>
  firstOf([
    [!mobile, '手机号不能为空'],
    [!isMobile(mobile), '手机号格式不正确'],
  ])

interface Registration {
  name: string
  email: string
  mobile: string
  password: string
  checkPassword: string
}

/** The password rule comes first, whatever else is wrong. */
export const wrongRegistration = ({ name, email, mobile, password, checkPassword }: Registration) =>
  weakness(password) ??
  wrongEmail(email) ??
  wrongMobile(mobile) ??
  firstOf([
    [!name, '姓名不能为空'],
    [password !== checkPassword, '两次填写密码不相同'],
  ])

export const wrongShortRegistration = ({ name, mobile, code }: { name: string; mobile: string; code: string }) =>
  firstOf([[!name, '姓名不能为空']]) ?? wrongMobile(mobile) ?? firstOf([[!code, '验证码不能为空']])
