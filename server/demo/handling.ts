import { caseProcesses, parties } from '../matters/caseParts.ts'
import { contacts } from '../matters/contacts.ts'
import { refreshSearch } from '../matters/matterForms.ts'
import { type Case, type Client, cases, clients, type MatterType, projects, workers } from '../matters/matters.ts'
import { stages } from '../matters/stages.ts'
import { now, type User } from '../people/accounts.ts'
import { randomName } from '../secrets.ts'
import type { Firm } from './people.ts'

const DAY = 86_400_000
const day = (days: number) => now(new Date(Date.now() + days * DAY)).slice(0, 10)
const code = () => randomName().slice(0, 12)

/** A client with a project and two cases, one of them handled over more than a year in four stages. */
export function seedHandling({ litigation, advisory, people }: Firm, { freight, buyer }: { freight: Case; buyer: Client }) {
  const [chen, zhou, lu] = [people.陈立!, people.周敏!, people.陆青!]
  const staff = (type: MatterType, matter_id: number, roles: [User, number][]) => {
    for (const [user, role_id] of roles) workers.insert({ type, matter_id, user_id: user.id, role_id })
  }
  const contact = (linktype: 2 | 3, linkid: number, name: string, job: string, mobile: string, email: string) =>
    contacts.insert({ linktype, linkid, name, job, mobile, email, sex: 0, client_uid: 0 })

  clients.update(buyer.id, { c_num: 'KH-0001', legal_per: '沈国良', address: '杭州市余杭区良渚街道平安路 18 号', contact: '0571-88230018' })
  contact(3, buyer.id, '沈国良', '董事长', '13900010001', 'shen@hean.example.com')
  contact(3, buyer.id, '姚思远', '法务经理', '13900010002', 'yao@hean.example.com')
  contact(3, buyer.id, '财务部', '', '', '')

  const project = projects.insert({
    org_id: advisory.id,
    user_id: lu.id,
    pr_code: code(),
    pr_name: '禾岸家居供应链合同合规专项',
    pr_type_text: '专项法律服务',
    p_num: 'XM-0021',
    pr_status: 1,
    stage_text: '合同审查',
    funding: 18_000_000,
    w_fee: 18_000_000,
    cl_id: buyer.id,
    start_time: day(-120),
    end_time: day(60),
    created_at: `${day(-120)} 10:00:00`,
    updated_at: now(),
  })
  staff(2, project.id, [
    [lu, 8],
    [chen, 9],
  ])
  contact(2, project.id, '姚思远', '法务经理', '13900010002', 'yao@hean.example.com')
  contact(2, project.id, '蒋宁', '采购总监', '13900010003', '')
  for (const [at, name] of ['尽职调查', '合同审查', '制度落地'].entries())
    stages.insert({ type: 2, cid: project.id, name, active: at === 1 ? 1 : 0 })
  refreshSearch(2, project.id)

  const plant = cases.insert({
    org_id: litigation.id,
    user_id: chen.id,
    case_code: code(),
    case_name: '禾岸家居诉宏图建设厂房施工合同纠纷案',
    type: 2,
    degree: 2,
    g_status: 1,
    anyou: '建设工程施工合同纠纷',
    process_text: '二审',
    anhao: '（2026）浙01民终2087号',
    pr_time: day(-420),
    c_amount: 2_360_000_000,
    w_fee: 38_000_000,
    created_at: `${day(-420)} 10:00:00`,
    updated_at: now(),
  })
  staff(1, plant.id, [
    [chen, 6],
    [zhou, 7],
    [people.何晓雨!, 7],
  ])
  for (const [name, type, c_type] of [
    [buyer.name, 1, 111],
    ['宏图建设集团有限公司', 2, 121],
    ['浙江恒昱工程监理有限公司', 2, 131],
  ] as const)
    parties.insert({ cid: plant.id, dsr_type: 2, name, type, c_type })
  caseProcesses.insert({ cid: plant.id, process_code: 'first', process_text: '一审', data: {}, created_at: `${day(-400)} 10:00:00` })
  caseProcesses.insert({
    cid: plant.id,
    process_code: 'second',
    process_text: '二审',
    data: { anhao: plant.anhao },
    created_at: `${day(-90)} 10:00:00`,
  })
  for (const name of ['诉前准备', '一审', '二审', '执行']) stages.insert({ type: 1, cid: plant.id, name, active: name === '二审' ? 1 : 0 })
  refreshSearch(1, plant.id)
  for (const { id } of [freight, plant]) cases.update(id, { cl_id: buyer.id, link_pr: project.id })
}
