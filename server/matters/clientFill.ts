import { day, isUnit, labelsOf, told, valuesBehind } from './labels.ts'

const ofClient: Record<string, string[]> = {
  c_num: ['客户编号'],
  name: ['客户名称', '单位名称', '公司名称', '企业名称', '委托人', '甲方', '名称', '姓名'],
  legal_per: ['法定代表人'],
  address: ['单位地址', '注册地址', '住所地', '住所', '住址', '地址'],
  contact: ['联系电话', '电话', '手机号', '手机'],
  card_num: ['统一社会信用代码', '证件号码', '公民身份号码', '身份证号'],
  nation: ['民族'],
  sex: ['性别'],
  description: ['备注', '经营范围'],
}
const periods = { c_start_time: ['合同起始时间', '合同起始日期', '起始日期'], c_end_time: ['合同结束时间', '合同终止日期', '终止日期'] }
const ofContact: Record<string, string[]> = {
  mobile: ['联系电话', '手机号', '手机', '电话'],
  email: ['电子邮箱', '邮箱', '电子邮件'],
  address: ['办公地址', '地址'],
  remark: ['备注'],
  sex: ['性别'],
}

const contact = /^[ \t\u3000]*(?:甲方|客户|委托人)?联系人\d?[ \t]*[:：][ \t]*([^\s，,。；;（(]+)/gm
const MOST = 100
/** Where a contract turns to the firm, which is no client of its own. */
const firm = /^[ \t\u3000]*(?:乙方|受托人|受托方)/m
const ofOneSide = (text: string) => text.slice(0, firm.exec(text)?.index)
/** "自2026年3月1日起至2027年2月28日止" */
const term = /自\s*(\d{4}\s*年[\d\s月]{2,9})日\s*起?\s*至\s*(\d{4}\s*年[\d\s月]{2,9})日/
/** Each contact begins with a line of its own; what is told before the first one is the client's. */
function sections(text: string) {
  const found = [...text.matchAll(contact)].slice(0, MOST)
  return {
    client: ofOneSide(text.slice(0, found[0]?.index)),
    contacts: found.map(({ 1: name = '', index }, at) => ({ name, own: ofOneSide(text.slice(index, found[at + 1]?.index)) })),
  }
}

/** A company or a person, as a contract or a register tells of it. */
export function clientIn(text: string): Record<string, string> {
  const { client } = sections(text)
  const [, c_start_time, c_end_time] = term.exec(text) ?? []
  const days = Object.entries({ c_start_time, c_end_time, ...told(periods, valuesBehind(labelsOf(periods), text)) })
    .map(([key, value]) => [key, day(value)])
    .filter(([, value]) => value)
  const values = told(ofClient, valuesBehind(labelsOf(ofClient), client))
  return { ...values, ...Object.fromEntries(days), ...(values.name && { mark: isUnit(values.name) ? '单位' : '个人' }) }
}

export const contactsIn = (text: string): Record<string, string>[] =>
  sections(text).contacts.map(({ name, own }) => ({ name, ...told(ofContact, valuesBehind(labelsOf(ofContact), own)) }))
