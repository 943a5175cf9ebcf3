import { type Contract, contracts } from '../../matters/handling/contracts.ts'
import { type Client, cases, type Project, projects, workers } from '../../matters/matters.ts'
import { randomCode } from '../../storage/secrets.ts'
import type { DemoFirm } from '../people.ts'
import { dayFromToday } from '../units.ts'

const FIRM = '明澄律师事务所'

/** Contracts in every state, with a client and for two projects. */
export function seedContracts(
  { people }: DemoFirm,
  { furnitureClient, counselProject }: { furnitureClient: Client; counselProject: Project },
) {
  const complianceProject = projects.find({ pr_name: '禾岸家居供应链合同合规专项' })!
  // A lawyer of another firm has taken up an invitation to help.
  workers.insert({ type: 2, matter_id: complianceProject.id, user_id: people.苏苇!.id, role_id: 9 })

  const addContract = (linktype: 2 | 3, linkid: number, contract: Partial<Contract>) =>
    contracts.insert({ linktype, linkid, code: randomCode(), part_b: FIRM, ...contract })
  const clientParty = { part_a: furnitureClient.name }
  addContract(3, furnitureClient.id, {
    ...clientParty,
    title: '常年法律顾问合同（上一年度）',
    num: 'HT-0012',
    status: 3,
    period: '1',
    sign_at: dayFromToday(-665),
    end_time: dayFromToday(-301),
    cp_content: '日常法律咨询、合同审查',
  })
  addContract(3, furnitureClient.id, {
    ...clientParty,
    title: '常年法律顾问合同',
    num: 'HT-0031',
    status: 2,
    period: '1',
    extend_at: '1',
    sign_at: furnitureClient.c_start_time,
    end_time: furnitureClient.c_end_time,
    pr_id: complianceProject.id,
    case_id: cases.find({ case_name: '禾岸家居诉鲲远物流公路货物运输合同纠纷案' })!.id,
    cp_content: '日常法律咨询、合同审查、每季度一次合规培训',
    fee_terms: '顾问费按季度支付；诉讼、仲裁案件另行委托，代理费八五折。',
  })
  addContract(3, furnitureClient.id, {
    ...clientParty,
    title: '海外仓项目法律服务合同',
    num: 'HT-0044',
    status: 1,
    period: '2',
    sign_at: dayFromToday(12),
    end_time: dayFromToday(742),
    cp_content: '境外租赁、用工和报关文件审查',
  })
  addContract(2, complianceProject.id, {
    ...clientParty,
    title: '供应链合同合规专项服务合同',
    num: 'HT-0036',
    status: 2,
    pr_id: complianceProject.id,
    sign_at: complianceProject.start_time,
    end_time: complianceProject.end_time,
    cp_content: '梳理采购、仓储、运输合同，出具范本和审批指引',
  })
  addContract(2, counselProject.id, {
    part_a: '海川服饰有限公司',
    title: '常年法律顾问合同',
    num: 'HT-0028',
    status: 2,
    period: '1',
    pr_id: counselProject.id,
    sign_at: counselProject.start_time,
    end_time: counselProject.end_time,
    cp_content: '劳动用工、数据合规、合同审查',
  })
}
