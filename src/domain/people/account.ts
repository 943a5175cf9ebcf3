import { tools_verify } from '@/utils'

/** 6 to 16 digits, letters and signs, of at least two of these kinds. */
const PASSWORD_PATTERN = /^(?![0-9]+$)(?![a-zA-Z]+$)(?![!@#$%^&+=.]+$)[0-9a-zA-Z!@#$%^&+=.]{6,16}$/
const PASSWORD_RULE = '密码长度为6~16位，须包含字母、数字、特殊符号!@#$%^&+=.中的2种以上'

export const isMobile = (text: string) => tools_verify.checkStr(text, 'phone')
export const isEmail = (text: string) => tools_verify.checkStr(text, 'email')

/** The complaint about a new password; undefined if it keeps the rule. */
export const validatePassword = (text: string) => (PASSWORD_PATTERN.test(text) ? undefined : PASSWORD_RULE)

/** The text of the first complaint that is true. */
export const firstComplaint = (complaints: [wrong: boolean, text: string][]) => complaints.find(([wrong]) => wrong)?.[1]

export const validateEmail = (email: string) =>
  firstComplaint([
    [!email, '邮箱不能为空'],
    [!isEmail(email), '邮箱格式不正确'],
  ])
export const validateMobile = (mobile: string) =>
  firstComplaint([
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
export const validateRegistration = ({ name, email, mobile, password, checkPassword }: Registration) =>
  validatePassword(password) ??
  validateEmail(email) ??
  validateMobile(mobile) ??
  firstComplaint([
    [!name, '姓名不能为空'],
    [password !== checkPassword, '两次填写密码不相同'],
  ])

export const validateShortRegistration = ({ name, mobile, code }: { name: string; mobile: string; code: string }) =>
  firstComplaint([[!name, '姓名不能为空']]) ?? validateMobile(mobile) ?? firstComplaint([[!code, '验证码不能为空']])
