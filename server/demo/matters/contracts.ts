import { type Contract, contracts } from '../../matters/handling/contracts.ts'
import { type Client, cases, type Project, projects, workers } from '../../matters/matters.ts'
import { randomCode } from '../../storage/secrets.ts'
import type { Firm } from '../people.ts'
import { day } from '../units.ts'

const FIRM = '明澄律师事务所'

/** Contracts in every state, with a client and for two projects. */
export function seedContracts({ people }: Firm, { buyer, advice }: { buyer: Client; advice: Project }) {
  const compliance = projects.find({ pr_name: '禾岸家居供应链合同合规专项' })!
  // A lawyer of another firm has taken up an invitation to help.
  workers.insert({ type: 2, matter_id: compliance.id, user_id: people.苏苇!.id, role_id: 9 })

  const store = (linktype: 2 | 3, linkid: number, contract: Partial<Contract>) =>
    contracts.insert({ linktype, linkid, code: randomCode(), part_b: FIRM, ...contract })
  const ofBuyer = { part_a: buyer.name }
  store(3, buyer.id, {
    ...ofBuyer,
    title: '常年法律顾问合同（上一年度）',
    num: 'HT-0012',
    status: 3,
    period: '1',
    sign_at: day(-665),
    end_time: day(-301),
    cp_content: '日常法律咨询、合同审查',
  })
  store(3, buyer.id, {
    ...ofBuyer,
    title: '常年法律顾问合同',
    num: 'HT-0031',
    status: 2,
    period: '1',
    extend_at: '1',
    sign_at: buyer.c_start_time,
    end_time: buyer.c_end_time,
    pr_id: compliance.id,
    case_id: cases.find({ case_name: '禾岸家居诉鲲远物流公路货物运输合同纠纷案' })!.id,
    cp_content: '日常法律咨询、合同审查、每季度一次合规培训',
    fee_terms: '顾问费按季度支付；诉讼、仲裁案件另行委托，代理费八五折。',
  })
  store(3, buyer.id, {
    ...ofBuyer,
    title: '海外仓项目法律服务合同',
    num: 'HT-0044',
    status: 1,
    period: '2',
    sign_at: day(12),
    end_time: day(742),
    cp_content: '境外租赁、用工和报关文件审查',
  })
  store(2, compliance.id, {
    ...ofBuyer,
    title: '供应链合同合规专项服务合同',
    num: 'HT-0036',
    status: 2,
    pr_id: compliance.id,
    sign_at: compliance.start_time,
    end_time: compliance.end_time,
    cp_content: '梳理采购、仓储、运输合同，出具范本和审批指引',
  })
  store(2, advice.id, {
    part_a: '海川服饰有限公司',
    title: '常年法律顾问合同',
    num: 'HT-0028',
    status: 2,
    period: '1',
    pr_id: advice.id,
    sign_at: advice.start_time,
    end_time: advice.end_time,
    cp_content: '劳动用工、数据合规、合同审查',
  })
}
