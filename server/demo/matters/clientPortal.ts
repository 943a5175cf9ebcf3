import { storeFile } from '../../files/files.ts'
import { folders } from '../../files/library.ts'
import { caseProcedures, parties } from '../../matters/caseParts.ts'
import { refreshSearch } from '../../matters/forms/matterForms.ts'
import { contacts } from '../../matters/handling/contacts.ts'
import { type Case, cases, clients, type MatterType, projects, workers } from '../../matters/matters.ts'
import { saveCharges } from '../../money/charges.ts'
import { addReceivable } from '../../money/receivables.ts'
import type { User } from '../../people/accounts.ts'
import { addItem } from '../../schedule/items.ts'
import { randomCode, randomName } from '../../storage/secrets.ts'
import { now } from '../../time.ts'
import { createDocx } from '../docx.ts'
import type { DemoFirm } from '../people.ts'
import { createProcedureData } from '../schedule/hearings.ts'
import { dayFromToday } from '../units.ts'
import { projectTypeFields } from './matters.ts'

const HOTEL = '杭州云帆酒店管理有限公司'
const YUHANG = '浙0110'
const XIHU = '浙0106'
const firstInstance = ['first', '一审'] as const
const secondInstance = ['second', '二审'] as const
const execution = ['execution', '执行'] as const

/** The lawsuits of a chain of hotels: 1 under way, 2 closed, 3 archived. */
const disputes: [state: 1 | 2 | 3, cause: string, other: string, type: Case['type'], process: readonly [string, string], court?: string][] =
  [
    [1, '装饰装修合同纠纷', '杭州松间装饰工程有限公司', 2, firstInstance, YUHANG],
    [1, '房屋租赁合同纠纷', '远汀置业有限公司', 1, secondInstance, XIHU],
    [1, '买卖合同纠纷', '嘉兴星澜新材料有限公司', 2, execution, YUHANG],
    [1, '劳动争议', '高梅', 1, firstInstance, XIHU],
    [1, '服务合同争议', '上海星澜科技有限公司', 3, ['arbitration', '仲裁']],
    [1, '餐饮服务合同纠纷', '杭州青屿餐饮管理有限公司', 1, firstInstance, XIHU],
    [2, '物业服务合同纠纷', '杭州宏图物业服务有限公司', 1, firstInstance, YUHANG],
    [2, '商标许可使用合同纠纷', '宁波云栈文化传媒有限公司', 2, secondInstance, YUHANG],
    [2, '劳动争议', '罗刚', 1, firstInstance, XIHU],
    [3, '广告合同纠纷', '杭州博闻文化传媒有限公司', 2, firstInstance, XIHU],
    [3, '供用热力合同纠纷', '杭州鲲远能源有限公司', 2, firstInstance, YUHANG],
    [3, '承揽合同纠纷', '绍兴远汀家具有限公司', 2, execution, YUHANG],
  ]

/** 林晓峰 signs in as a client: he looks after the disputes of his employer, and has one of his own. */
export function seedClientPortal({ firm, litigation, advisory, people }: DemoFirm) {
  const zhou = people.周敏!
  const shen = people.沈一帆!
  const lu = people.陆青!
  const lin = people.林晓峰!
  const assignStaff = (type: MatterType, matter_id: number, ...roles: [User, number][]) => {
    for (const [user, role_id] of roles) workers.insert({ type, matter_id, user_id: user.id, role_id })
    refreshSearch(type, matter_id)
  }
  const toTimeFields = (days: number) => ({
    created_at: `${dayFromToday(days)} 09:00:00`,
    updated_at: `${dayFromToday(Math.round(days / 4) - 1)} 15:20:00`,
  })
  const addContact = (linktype: 2 | 3, linkid: number, job: string) =>
    contacts.insert({ linktype, linkid, name: lin.real_name, job, mobile: lin.mobile, email: lin.email, client_uid: lin.id })

  const addClient = (name: string, mark: 1 | 2, job: string, days: number) => {
    const client = clients.insert({
      org_id: advisory.id,
      user_id: zhou.id,
      code: randomCode(),
      name,
      mark,
      type: 1,
      degree: 2,
      ...toTimeFields(days),
      ...(mark === 2 && { contact: lin.mobile }),
    })
    assignStaff(3, client.id, [zhou, 10])
    addContact(3, client.id, job)
    return client.id
  }
  const hotelId = addClient(HOTEL, 1, '法务经理', -460)
  const personalClientId = addClient(lin.real_name, 2, '本人', -60)
  cases.update(cases.find({ case_name: '林晓峰与云栈科技劳动争议案' })!.id, { cl_id: personalClientId })

  const addProject = (pr_name: string, cl_id: number | null, from: number, to: number) => {
    const project = projects.insert({
      org_id: advisory.id,
      user_id: lu.id,
      pr_code: randomCode(),
      pr_name,
      ...projectTypeFields('专项法律服务'),
      cl_id,
      degree: 1,
      pr_status: to < 0 ? 2 : 1,
      start_time: dayFromToday(from),
      end_time: dayFromToday(to),
      funding: 6_000_000,
      w_fee: 6_000_000,
      ...toTimeFields(from),
    })
    assignStaff(2, project.id, [lu, 8])
    return project.id
  }
  addProject('云帆酒店会员系统个人信息合规专项', hotelId, -70, 110)
  addProject('云帆酒店加盟合同范本修订', hotelId, -400, -190)
  addContact(2, addProject('良渚文旅酒店联合体组建法律服务', null, -35, 150), '云帆酒店代表')

  for (const [at, [g_status, anyou, opponentName, type, [process_code, process_text], court]] of disputes.entries()) {
    const days = -30 * (at + 1)
    const data = court
      ? createProcedureData(court, type, process_code, dayFromToday(days), 2017 + 113 * at)
      : { anhao: '', unit_name: '杭州仲裁委员会' }
    const fee = (24 + 6 * at) * 100_000
    const createdCase = cases.insert({
      org_id: litigation.id,
      user_id: zhou.id,
      case_code: randomCode(),
      cl_id: hotelId,
      type,
      anyou,
      g_status,
      process_text,
      anhao: data.anhao,
      case_name: `云帆酒店与${opponentName}${anyou}案`,
      degree: at ? 1 : 2,
      pr_time: dayFromToday(days),
      c_amount: fee * 12,
      w_fee: fee,
      ...toTimeFields(days),
    })
    const cid = createdCase.id
    parties.insert({ cid, dsr_type: 2, type: 1, name: HOTEL, c_type: 111 })
    parties.insert({ cid, dsr_type: opponentName.endsWith('公司') ? 2 : 1, type: 2, name: opponentName, c_type: 121 })
    caseProcedures.insert({ cid, process_code, process_text, data, created_at: createdCase.created_at })
    saveCharges(1, cid, JSON.stringify([{ charge_type: 1, pay_type: 1, contract_amount: fee / 100 }]))
    addReceivable({ linktype: 1, linkid: cid, title: '合同律师费', r_amount: fee, created_at: createdCase.created_at }, zhou.id, [
      { amount: fee / 2, r_date: dayFromToday(days + 7), status: 2, date_r: dayFromToday(days + 6) },
      { amount: fee / 2, r_date: dayFromToday(days + 90), ...(g_status > 1 && { status: 2, date_r: dayFromToday(days + 88) }) },
    ])
    assignStaff(1, cid, [zhou, 6], [shen, 7])
    if (at) continue

    const addWork = (title: string, from: number) =>
      addItem({
        org_id: firm.id,
        user_id: shen.id,
        huser: shen.id,
        type: 1,
        linkid: cid,
        title,
        htime: `${dayFromToday(from)} 10:00`,
        hstatus: 1,
      })
    addWork('提交起诉状和证据目录', -24)
    addWork('与法官确认开庭时间', -6)
    const evidenceFolder = folders.insert({ linktype: 1, linkid: cid, parent: 0, name: '证据材料', created_at: now() }).id
    const addFile = (folder_id: number, file_name: string, text: string) =>
      storeFile(
        {
          file_type: 'casefile',
          linktype: 1,
          linkid: cid,
          folder_id,
          user_id: shen.id,
          org_id: firm.id,
          file_name,
          ext: 'docx',
          save_path: `casefile/${randomName()}.docx`,
          is_tem_file: 0,
        },
        createDocx(text),
      )
    addFile(evidenceFolder, '验收记录', '大堂石材空鼓 14 处，客房木饰面开裂 32 间\n')
    addFile(0, '民事起诉状', `民事起诉状\n原告：${HOTEL}\n被告：${opponentName}\n`)
  }
}
