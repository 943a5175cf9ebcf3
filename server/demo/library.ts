import { files, storeFile } from '../files/files.ts'
import { folders, LIBRARY_LINKTYPE } from '../files/library.ts'
import type { User } from '../people/accounts.ts'
import { randomName } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { createDocx } from './docx.ts'
import type { DemoFirm } from './people.ts'

const DAY = 86_400_000
const SHARED_DOCUMENT = 2

/** Applications to a court with their requests; the rest of such a paper is always the same. */
const courtApplications = {
  财产保全申请书: '查封、扣押、冻结被申请人名下价值____元的财产。',
  证据保全申请书: '对存放于____的____采取保全措施。',
  先予执行申请书: '裁定被申请人先行支付____元。',
  调查取证申请书: '向____调取____。',
  延期举证申请书: '将举证期限延长至____年__月__日。',
  司法鉴定申请书: '委托鉴定机构对____进行鉴定。',
  证人出庭申请书: '准许证人____出庭，证明____。',
  管辖权异议申请书: '将本案移送____人民法院审理。',
  回避申请书: '____回避本案的审理。',
  追加被告申请书: '追加____为本案共同被告。',
  延期开庭申请书: '将原定于____年__月__日的庭审延期。',
  公告送达申请书: '以公告方式向____送达起诉状副本及开庭传票。',
  诉讼费缓交申请书: '准许缓交案件受理费____元。',
  撤诉申请书: '准许撤回对____的起诉。',
  支付令申请书: '向被申请人发出支付令，督促其给付____元。',
  再审申请书: '撤销____号民事判决，对本案进行再审。',
  强制执行申请书: '强制被申请人履行____号民事判决确定的义务。',
  恢复执行申请书: '恢复对____号案件的执行。',
  执行异议申请书: '中止对____的执行。',
  限制高消费申请书: '对被执行人及其法定代表人采取限制消费措施。',
  财产线索查询申请书: '查询被执行人的银行存款、不动产、车辆和股权。',
}

/** The clauses of each kind of contract, without parties and signatures. */
const contractClauses = {
  民事委托代理合同: ['乙方指派____律师代理____一案。', '代理权限：____。', '律师费____元，签约后三日内支付。'],
  刑事委托辩护合同: ['乙方指派____律师担任____的辩护人。', '服务阶段：侦查、审查起诉、一审。', '律师费按阶段支付。'],
  常年法律顾问合同: ['顾问期限一年。', '服务范围：合同审查、法律咨询、规章制度。', '顾问费每年____元，按季支付。'],
  专项法律服务合同: ['服务事项：____。', '交付成果：法律意见书一份。', '服务费____元，交付后七日内付清。'],
  风险代理合同: ['基础费用____元。', '按实际回款的__%支付风险代理费。', '回款到账后五日内结算。'],
  保密协议: ['保密信息的范围：____。', '保密期限自签署之日起__年。', '违约金____元。'],
  和解协议: ['甲方于____年__月__日前支付____元。', '乙方收款后三日内申请撤诉。', '双方再无其他争议。'],
  还款协议: ['双方确认欠款本金____元。', '分__期偿还，还款计划见附表。', '任何一期逾期，余款立即到期。'],
  股权转让协议: ['甲方将其持有的____公司__%股权转让给乙方。', '转让价款____元。', '三十日内办理变更登记。'],
  房屋租赁合同: ['租赁房屋：____。', '租期自____至____。', '租金每月____元，押金____元。'],
  借款合同: ['借款金额____元。', '年利率__%。', '还款日____年__月__日。'],
  劳动合同: ['工作岗位：____。', '合同期限__年，试用期__个月。', '月工资____元，每月__日发放。'],
}

const checklists = {
  立案材料清单: ['起诉状，按被告人数加一份', '原告身份证明或营业执照', '授权委托书和所函', '证据目录与证据复印件'],
  庭前准备清单: ['核对传票时间与法庭', '证据原件按目录排序', '发问提纲', '代理意见初稿'],
  收案审查要点: ['利益冲突检索', '诉讼时效', '管辖法院', '主要证据是否在手'],
  利益冲突检索步骤: ['检索委托人及其关联公司', '检索对方当事人', '有疑问的交主任确认'],
  客户首次咨询提纲: ['事情经过与时间线', '客户最想要的结果', '手上的书面材料', '费用与下一步'],
  会见当事人提纲: ['核实身份与羁押情况', '听取案情陈述', '告知诉讼权利', '笔录签字'],
  证据整理要点: ['每份证据写明来源与证明目的', '页码连续', '电子证据保留原始载体'],
  尽职调查清单: ['公司章程与历次变更', '重大合同', '诉讼与处罚', '劳动用工与社保'],
  案件交接清单: ['案卷与证据原件', '未完成的期限', '当事人联系方式', '已收与应收费用'],
  归档材料清单: ['委托合同与收费凭证', '起诉状、答辩状、代理意见', '裁判文书', '结案小结'],
  诉讼费缴纳说明: ['收到缴费通知后七日内缴纳', '逾期按撤诉处理', '缴费凭证交行政存档'],
  '劳动争议案件从申请仲裁到一审开庭前需要与当事人逐项核对的证据材料和时间节点（适用于加班费与未签书面合同的二倍工资）': [
    '劳动合同与工资流水',
    '考勤记录',
    '仲裁时效一年',
    '收到裁决书后十五日内起诉',
  ],
}

const documents: [name: string, lines: string[]][] = [
  ...Object.entries(courtApplications).map(([name, request]): [string, string[]] => [
    name,
    ['申请人：', '被申请人：', `请求事项：${request}`, '事实与理由：', '此致', '____人民法院', '申请人（签章）：', '____年__月__日'],
  ]),
  ...Object.entries(contractClauses).map(([name, clauses]): [string, string[]] => [
    name,
    ['甲方：', '乙方：', ...clauses.map((clause, at) => `${at + 1}. ${clause}`), '甲方（签章）：', '乙方（签章）：'],
  ]),
  ...Object.entries(checklists).map(([name, points]): [string, string[]] => [name, points.map((point, at) => `${at + 1}. ${point}`)]),
]

/** The firm's library: templates and checklists at the top, more of them in folders. */
export function seedLibrary({ firm, people }: DemoFirm) {
  const authors = [people.陈立!, people.周敏!, people.何晓雨!]
  const addFolder = (name: string, parent = 0) =>
    folders.insert({ linktype: LIBRARY_LINKTYPE, linkid: firm.id, parent, name, created_at: now() }).id
  function addDocument(file_name: string, lines: string[], folder_id: number, { id: user_id }: User, daysAgo: number) {
    const place = { file_type: 'document', linktype: SHARED_DOCUMENT, linkid: 0, org_id: firm.id, folder_id, is_tem_file: 0 } as const
    const save_path = `document/${randomName()}.docx`
    const { id } = storeFile({ ...place, user_id, file_name, ext: 'docx', save_path }, createDocx([file_name, ...lines].join('\n')))
    files.update(id, { created_at: now(new Date(Date.now() - daysAgo * DAY)) })
  }

  const templateFolder = addFolder('文书模板')
  const criminalFolder = addFolder('刑事', templateFolder)
  const rulesFolder = addFolder('规章制度')
  const moneyFolder = addFolder('财务', rulesFolder)
  addDocument('民事起诉状', ['原告：', '被告：', '诉讼请求：', '事实与理由：'], templateFolder, authors[0]!, 120)
  addDocument('民事答辩状', ['答辩人：', '答辩意见：'], templateFolder, authors[1]!, 118)
  addDocument('取保候审申请书', ['申请人：', '申请事项：对____取保候审。'], criminalFolder, authors[0]!, 90)
  addDocument('会见笔录', ['时间：', '地点：', '在场人：'], criminalFolder, authors[2]!, 88)
  addDocument('考勤与请假', ['外出办案请提前在日程中登记。'], rulesFolder, authors[0]!, 200)
  addDocument('差旅报销标准', ['高铁二等座，住宿每晚不超过450元。'], moneyFolder, authors[0]!, 199)

  for (const [at, [name, lines]] of documents.entries()) addDocument(name, lines, 0, authors[at % authors.length]!, documents.length - at)
}
